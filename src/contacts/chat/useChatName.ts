/*
 * Names a chat by name, else email, else a translated word; an empty name counts as none.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { ChatRoom } from './chatRoom.ts';

/** Who writes, as staff read it. */
export function useChatName(): (room: ChatRoom) => string {
  const t = useLanguageStore((state) => state.t);
  return ({ customer }) => customer.name || customer.email || t('messages_customer_fallback');
}
