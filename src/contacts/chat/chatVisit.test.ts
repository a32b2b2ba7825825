/*
 * Plays visits of the messages screen against a demo shop and compares three places: the rooms of
 * the visit, the shop's own chats and the unread count in the orders store. A test logs in and
 * opens a visit through enter, opens a chat through select, and then sends, locks or deletes. The
 * visit and what ends it are shared variables, so enter has to run before the other helpers.
 */
import { afterEach, expect } from 'vitest';
import { HABITS } from '../../../demo/requests/habits.ts';
import type { Shop } from '../../../demo/shop.ts';
import { until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { type ChatVisit, createChatVisit } from './chatVisit.ts';

let visit: ChatVisit;
/**
 * Does nothing at first, so the cleanup can call it even when a test fails before enter has opened
 * a visit.
 */
let leave = () => {};

// The visit ends before the logout, so its poll no longer runs when nobody is logged in.
afterEach(async () => {
  leave();
  await useAuthStore.getState().logout();
});

const rooms = () => visit.rooms.getState().items ?? [];
const selected = () => {
  const chat = visit.store.getState().selected;
  if (!chat) throw new Error('nothing is selected');
  return chat.talk;
};
/**
 * Undefined as long as the messages of the selected chat are not loaded; select waits for that to
 * pass.
 */
const said = () =>
  selected()
    .messages.getState()
    .items?.map(({ message }) => message);

/**
 * Sets the counts before the visit loads its list, so the first total is 2 + 1 = 3. It waits for
 * the three rooms because select looks a customer up among them.
 */
async function enter(shop: Shop): Promise<void> {
  const [torte, platte] = shop.chats;
  if (torte) torte.unreadCount = 2;
  if (platte) platte.unreadCount = 1;
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  visit = createChatVisit();
  leave = visit.open();
  await until(() => expect(rooms()).toHaveLength(3));
}

/**
 * Finds the chat by how the name begins, or the email where the name is null.
 */
async function select(customer: string): Promise<void> {
  const room = rooms().find(({ customer: { name, email } }) => (name ?? email)?.startsWith(customer));
  if (!room) throw new Error(`${customer} has no chat`);
  visit.select(room);
  await until(() => expect(said()).toBeDefined());
}

test('a chat that is read counts no more, whichever answer comes last', async ({ service: { shop } }) => {
  await enter(shop);
  const unread = () => useOrdersStore.getState().unreadChatCount;
  expect(unread()).toBe(3);
  // Its answer may still carry the old count of 2. The total must end at 1, from the other chat,
  // whether this answer or the messages arrive last.
  const listed = visit.load(); // asked for before the messages are read
  await select('Annemarie');
  await listed;
  expect([unread(), rooms()[0]?.unreadCount, shop.chats[0]?.unreadCount]).toEqual([1, 0, 0]);
});

// Runs once for each value of the habit, as sending again must not double a message under any of
// them.
test.for(HABITS.knownKey)(
  'a message whose answer got lost is sent once, and each chat keeps its own text, where a known key %s',
  async (knownKey, { service: { shop } }) => {
    shop.habits.knownKey = knownKey;
    await enter(shop);
    await select('Annemarie');
    selected().type(' Gern! ');
    shop.failures = [{ kind: 'lost', path: 'POST /owner/chats/', times: 1 }];
    // The second call finds sending already true and returns, since the first sets it before it
    // waits for anything. The lost answer ends in the catch of send, so the typed text stays as it
    // was, blanks included.
    await Promise.all([selected().send(), selected().send()]);
    expect(selected().writing.getState()).toEqual({ typed: ' Gern! ', sending: false });

    // Another chat has a talk of its own, and with it an empty field.
    await select('melanie');
    expect([selected().writing.getState().typed, said()?.at(-1)]).toEqual(['', 'Wunderbar, dann nehme ich zwei.']);

    // The visit has kept the first talk, with its text and the id of that text. Sending now
    // repeats the open message under the same id, so the shop still holds it once.
    await select('Annemarie');
    await selected().send();
    expect(selected().writing.getState().typed).toBe('');
    expect(said()?.filter((message) => message === 'Gern!')).toHaveLength(1);
    expect(shop.chats[0]?.messages.filter(({ message }) => message === 'Gern!')).toHaveLength(1);
    // The talk reports the sent message to the list, which shows it without being loaded again.
    expect(rooms()[0]?.messages[0]?.message).toBe('Gern!');

    // The same words once more are another message.
    selected().type('Gern!');
    shop.failures = [{ kind: 'fault', path: 'POST /owner/chats/', times: 1 }];
    await selected().send();
    expect(shop.chats[0]?.messages.filter(({ message }) => message === 'Gern!')).toHaveLength(2);
    // Staff see it among the messages, and clear the field.
    selected().type('');
    // Emptying the field changed the trimmed text, and so does typing the words again. The text
    // has a new id, and the shop gets a third message instead of finding the second.
    selected().type('Gern!');
    await selected().send();
    expect(shop.chats[0]?.messages.filter(({ message }) => message === 'Gern!')).toHaveLength(3);
  },
);

test('what comes while the register is locked stays unread', async ({ service: { shop } }) => {
  await enter(shop);
  await select('Annemarie');
  // With this set, a talk returns before it asks for its messages, so the shop does not count them
  // as read. The list is loaded all the same: 1 here and 1 in the other chat make 2.
  useAuthStore.setState({ isLocking: true });
  if (shop.chats[0]) shop.chats[0].unreadCount = 1;
  await selected().loadAgain();
  await visit.load();
  expect([shop.chats[0]?.unreadCount, useOrdersStore.getState().unreadChatCount]).toEqual([1, 2]);
  useAuthStore.setState({ isLocking: false });
});

test('a deleted chat is gone at once, and comes back when the service keeps it', async ({ service: { shop } }) => {
  await enter(shop);
  await select('Annemarie');
  shop.failures = [{ kind: 'refuse', path: 'DELETE', status: 500 }];
  // Not awaited yet: the next line looks at the state between the removal on the screen and the
  // refusal by the shop.
  const deleting = visit.act('chat-0', 'delete');
  expect([rooms().length, visit.store.getState().selected]).toEqual([2, null]);
  await deleting;
  await visit.load();
  expect(rooms()).toHaveLength(3);
  await visit.act('chat-0', 'archive');
  await visit.load();
  expect(rooms()).toHaveLength(2);
});

// Rooms were loaded before the failure, yet items turns to null and not to an empty list, so the
// screen can tell the two apart.
test('a list that could not be loaded is not an empty one', async ({ service: { shop } }) => {
  await enter(shop);
  shop.failures = [{ kind: 'refuse', path: '/owner/chats', status: 500 }];
  await visit.load();
  expect(visit.rooms.getState()).toEqual({ items: null, failed: true });
});
