/*
 * Seeds the demo's conversations and answers the requests that list, read, write, flag and delete
 * them. The handlers share the objects in shop.chats, so what one changes shows in the next
 * answer. Messages are stored newest first, and addMessage keeps that order together with
 * lastMessageAt, by which the list is sorted.
 */
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';

interface Message {
  id: string;
  message: string;
  createdAt: string;
  senderType: 'customer' | 'owner';
}

/** What a customer and the shop write to each other. */
export interface Chat {
  id: string;
  customer: { name?: string; email?: string };
  /** Newest first. */
  messages: Message[];
  unreadCount: number;
  lastMessageAt: string;
  /** Rings no more. */
  muted?: boolean;
  /** The customer can write no more. */
  blocked?: boolean;
  /** Out of the list, until the customer writes again. */
  archived?: boolean;
}

/** Minutes ago, who wrote, and what. */
type Said = [minutesAgo: number, by: 'customer' | 'owner', message: string];

/**
 * Told oldest first, as a conversation reads; firstChats turns each one round.
 */
const talks: [customer: Chat['customer'], ...said: Said[]][] = [
  [
    { name: 'Annemarie Schwarzenberger-Zurbriggen', email: 'a.schwarzenberger@example.ch' },
    [1610, 'customer', 'Guten Tag, machen Sie auch Geburtstagstorten auf Bestellung? Meine Mutter wird am Samstag 80.'],
    [
      1602,
      'owner',
      'Guten Tag Frau Schwarzenberger, sehr gern. Für wie viele Personen, und welche Torte mag Ihre Mutter?',
    ],
    [1590, 'customer', 'Für 14. Schwarzwälder Kirschtorte, aber bitte ohne Haselnüsse: Mein Enkel ist allergisch.'],
    [65, 'owner', 'Das machen wir: Schwarzwälder Kirschtorte für 14 Personen, ohne Haselnüsse. CHF 84.00.'],
    [48, 'customer', 'Perfekt, dann hole ich die Torte am Samstag um 10 Uhr ab.'],
  ],
  [
    { email: 'melanie.christen@example.ch' },
    [310, 'owner', 'Die Apéro-Platte reicht für 12 Personen.'],
    [302, 'customer', 'Wunderbar, dann nehme ich zwei.'],
  ],
  [{}, [1720, 'customer', 'Ist mein Schirm noch bei Ihnen?'], [1700, 'owner', 'Ja, er wartet an der Theke.']],
];

/**
 * Times hang on now, so the talks look equally fresh at each start: a message from 48 minutes ago
 * gets now minus 2,880,000 ms.
 */
export const firstChats = (now: number): Chat[] =>
  talks.map(([customer, ...said], chat) => {
    // The index is taken before the reversal, so gesagt-0-0 is the oldest message of the first
    // talk. Afterwards messages[0] is the newest one, which gives lastMessageAt.
    const messages = said
      .map(([minutesAgo, senderType, message], index) => ({
        id: `gesagt-${chat}-${index}`,
        message,
        createdAt: new Date(now - minutesAgo * 60_000).toISOString(),
        senderType,
      }))
      .reverse();
    return { id: `chat-${chat}`, customer, messages, unreadCount: 0, lastMessageAt: messages[0]?.createdAt ?? '' };
  });

/** Somebody writes; the newest message stands first. */
export function addMessage(shop: Shop, chat: Chat, senderType: Message['senderType'], message: string): Message {
  const added = { id: shop.id(), message, createdAt: new Date(shop.now()).toISOString(), senderType };
  chat.messages.unshift(added);
  // The list sorts by this field and not by the messages, so it has to move along with each new
  // one.
  chat.lastMessageAt = added.createdAt;
  return added;
}

export function serveChats(app: FastifyInstance, shop: Shop): void {
  type Named = { Params: { id: string } };
  // Throws instead of returning undefined, so the handlers can use the result unchecked.
  const find = (id: string): Chat => {
    const chat = shop.chats.find((one) => one.id === id);
    if (!chat) throw new Refusal(404, 'chat_not_found');
    return chat;
  };

  // filter makes a new array, so the sort leaves shop.chats as it is. The ISO times compare as
  // text in order of time. Only the newest message goes along, as a preview.
  app.get('/owner/chats', () =>
    shop.chats
      .filter(({ archived }) => !archived)
      .sort((one, other) => other.lastMessageAt.localeCompare(one.lastMessageAt))
      .map(({ id, customer, messages, unreadCount, lastMessageAt }) => ({
        id,
        customer,
        messages: messages.slice(0, 1),
        unreadCount,
        lastMessageAt,
      })),
  );
  app.get<Named>('/owner/chats/:id/messages', ({ params }) => {
    const chat = find(params.id);
    // Fetching the messages counts as reading them, so this GET changes the chat.
    chat.unreadCount = 0;
    // Oldest first for the reader. toReversed copies; reverse would turn the stored array itself
    // and break the newest-first order.
    return chat.messages.toReversed();
  });
  app.post<Named & { Body: { message?: string } }>('/owner/chats/:id/messages', ({ params, body }) => {
    // A message of blanks alone trims to nothing and is refused, before the chat is even looked
    // up.
    const message = body?.message?.trim();
    if (!message) throw new Refusal(400, 'message_required');
    return addMessage(shop, find(params.id), 'owner', message);
  });

  // One route for each flag. The const tuples keep the names literal, so TypeScript accepts state
  // as a key of Chat.
  for (const [action, state] of [
    ['mute', 'muted'],
    ['block', 'blocked'],
    ['archive', 'archived'],
  ] as const)
    app.post<Named & { Body: { value?: boolean } }>(`/pos/chat/:id/${action}`, ({ params, body }) => {
      // Only a literal true sets the flag; false, a missing value or any other one clears it.
      find(params.id)[state] = body?.value === true;
      return { success: true };
    });
  app.delete<Named>('/pos/chat/:id', ({ params }) => {
    // find throws for an unknown id before splice runs. An indexOf of -1 would make splice remove
    // the last chat.
    shop.chats.splice(shop.chats.indexOf(find(params.id)), 1);
    return { success: true };
  });
}
