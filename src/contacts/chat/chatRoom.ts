import { clockTime } from '../../i18n/clockTime.ts';
import { now } from '../../platform/clock.ts';
import { fieldsOf, filledText, recordsOf, textOf } from '../../platform/outsideData.ts';

export interface ChatMessage {
  id: string;
  message: string;
  createdAt: string;
  /** "owner" for the shop; anything else is the customer. */
  senderType: string;
}

/** What the shop and one customer write to each other. */
export interface ChatRoom {
  id: string;
  customer: { name: string | null; email: string | null };
  /** The newest message comes first. */
  messages: readonly ChatMessage[];
  unreadCount: number;
  lastMessageAt: string | null;
}

/** A message without id is none. */
export const readMessages = (answer: unknown): ChatMessage[] =>
  recordsOf(answer)
    .map(({ id, message, createdAt, senderType }) => ({
      id: textOf(id),
      message: filledText(message) ?? '',
      createdAt: textOf(createdAt),
      senderType: textOf(senderType),
    }))
    .filter(({ id }) => id);

export const readRooms = (answer: unknown): ChatRoom[] =>
  recordsOf(answer)
    .map(({ id, customer, messages, unreadCount, lastMessageAt }) => ({
      id: textOf(id),
      customer: { name: filledText(fieldsOf(customer).name), email: filledText(fieldsOf(customer).email) },
      messages: readMessages(messages),
      unreadCount: Number.isFinite(Number(unreadCount)) ? Number(unreadCount) : 0,
      lastMessageAt: filledText(lastMessageAt),
    }))
    .filter(({ id }) => id);

/** The first letter of a customer's name. */
export const letterOf = ({ customer }: ChatRoom): string => [...(customer.name?.trim() ?? '')][0]?.toUpperCase() ?? '?';

const twoDigits = (value: number): string => String(value).padStart(2, '0');

/** "14:05" today, "07.03. 14:05" on other days. */
export function chatTime(at: string | null): string {
  const date = new Date(at ?? '');
  if (Number.isNaN(date.getTime())) return '';
  const isToday = date.toDateString() === new Date(now()).toDateString();
  return isToday
    ? clockTime(date)
    : `${twoDigits(date.getDate())}.${twoDigits(date.getMonth() + 1)}. ${clockTime(date)}`;
}
