/*
 * Turns a polled list of chats into an announcement, and that into the text of a toast. Chats
 * without unread messages drop out first, so the sum and the sender come from the same chats.
 */
import type { Translate } from '../i18n/languageStore.ts';

export interface ChatAnnouncement {
  totalUnread: number;
  /** There are more unread messages than before. */
  isNew: boolean;
  /** Who wrote last. */
  senderName: string | null;
}

interface Chat {
  unreadCount?: unknown;
  lastMessageAt?: string | null;
  customer?: { name?: string | null } | null;
}

/**
 * Counts whole messages: '2' gives 2, 2.7 gives 2, and 0.5, -1 or a word gives 0.
 */
const unreadIn = ({ unreadCount }: Chat): number => {
  const count = Number(unreadCount);
  return count > 0 && Number.isFinite(count) ? Math.floor(count) : 0;
};

export function chatAnnouncement(previousTotal: unknown, chats: unknown): ChatAnnouncement {
  const unread = (Array.isArray(chats) ? (chats as Chat[]) : []).filter((chat) => unreadIn(chat) > 0);
  const totalUnread = unread.reduce((total, chat) => total + unreadIn(chat), 0);
  // Dates are compared as text, which fits ISO dates of one format. A missing date counts as the
  // oldest, and among equal ones the first in the list stays.
  const latest = unread.reduce<Chat | undefined>(
    (held, chat) => (held && (held.lastMessageAt ?? '') >= (chat.lastMessageAt ?? '') ? held : chat),
    undefined,
  );
  return {
    totalUnread,
    isNew: totalUnread > (Number(previousTotal) || 0),
    senderName: latest?.customer?.name?.trim() || null,
  };
}

export const chatToastText = ({ senderName }: ChatAnnouncement, t: Translate): string =>
  senderName ? t('chat_new_message_from', { name: senderName }) : t('chat_new_message');
