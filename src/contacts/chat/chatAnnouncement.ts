import type { Translate } from '../../i18n/languageStore.ts';
import { type Fields, fieldsOf, recordsOf } from '../../platform/outsideData.ts';

export interface ChatAnnouncement {
  totalUnread: number;
  /** There are more unread messages than before. */
  isNew: boolean;
  /** Who wrote last. */
  senderName: string | null;
}

const finite = (value: unknown): number => (Number.isFinite(Number(value)) ? Number(value) : 0);
const textIn = (value: unknown): string => (typeof value === 'string' ? value : '');

const unreadIn = ({ unreadCount }: Fields): number => Math.max(0, Math.floor(finite(unreadCount)));

/** What a poll of the chats has brought. A chat that cannot be read silences no other. */
export function chatAnnouncement(previousTotal: unknown, chats: unknown): ChatAnnouncement {
  const unread = recordsOf(chats).filter((chat) => unreadIn(chat) > 0);
  const totalUnread = unread.reduce((total, chat) => total + unreadIn(chat), 0);
  const latest = unread.reduce<Fields | undefined>(
    (held, chat) => (held && textIn(held.lastMessageAt) >= textIn(chat.lastMessageAt) ? held : chat),
    undefined,
  );
  return {
    totalUnread,
    isNew: totalUnread > finite(previousTotal),
    senderName: textIn(fieldsOf(latest?.customer).name).trim() || null,
  };
}

export const chatToastText = ({ senderName }: ChatAnnouncement, t: Translate): string =>
  senderName ? t('chat_new_message_from', { name: senderName }) : t('chat_new_message');
