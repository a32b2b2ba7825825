import clsx from 'clsx';
import { Archive, Ban, BellOff, EllipsisVertical, Trash2 } from 'lucide-react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Initial } from '../../ui/Initial.tsx';
import { nameWidth } from '../nameWidth.ts';
import style from './ChatRow.module.css';
import { type ChatRoom, chatTime, letterOf } from './chatRoom.ts';
import type { ChatAction, ChatVisit } from './chatVisit.ts';
import { useChatName } from './useChatName.ts';

const ACTIONS = [
  ['mute', BellOff],
  ['block', Ban],
  ['archive', Archive],
  ['delete', Trash2],
] as const satisfies [ChatAction, unknown][];

interface Props {
  room: ChatRoom;
  isSelected: boolean;
  showsActions: boolean;
  visit: ChatVisit;
}

/** A customer's chat in the list, and what can be done with it. */
export function ChatRow({ room, isSelected, showsActions, visit }: Props) {
  const t = useLanguageStore((state) => state.t);
  const name = useChatName()(room);
  const width = nameWidth(name, 23, 33);
  const hasUnread = room.unreadCount > 0;
  return (
    <li className={clsx(style.room, hasUnread && style.unread)} aria-current={isSelected || undefined}>
      <Initial badge={hasUnread && <Badge tone="count" text={room.unreadCount} />}>{letterOf(room)}</Initial>
      <button type="button" className={style.open} onClick={() => visit.select(room)}>
        <b className={width && style[width]}>{name}</b>
        <span>{room.messages[0]?.message}</span>
        <time>{chatTime(room.lastMessageAt)}</time>
      </button>
      <button
        type="button"
        className={style.more}
        aria-label={`${t('cart_actions')}: ${name}`}
        aria-expanded={showsActions}
        onClick={() => visit.toggleActions(room.id)}
      >
        <EllipsisVertical />
      </button>
      {showsActions && (
        <div className={style.actions}>
          {ACTIONS.map(([action, Icon]) => (
            <button
              key={action}
              type="button"
              className={clsx(action === 'delete' && style.delete)}
              onClick={() => void visit.act(room.id, action)}
            >
              <Icon />
              {t(`chat_${action}`)}
            </button>
          ))}
        </div>
      )}
    </li>
  );
}
