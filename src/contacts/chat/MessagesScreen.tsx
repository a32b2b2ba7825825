import { MessageSquare } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { Initial } from '../../ui/Initial.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { WhenLoaded } from '../WhenLoaded.tsx';
import { ChatRow } from './ChatRow.tsx';
import { letterOf } from './chatRoom.ts';
import { createChatVisit } from './chatVisit.ts';
import style from './MessagesScreen.module.css';
import { Talk } from './Talk.tsx';
import { useChatName } from './useChatName.ts';

/** What customers write, and the answers. Whoever takes the register over begins anew. */
export function MessagesScreen() {
  const person = useAuthStore(({ user }) => user?.id);
  return <Visit key={person} />;
}

function Visit() {
  const t = useLanguageStore((state) => state.t);
  const nameOf = useChatName();
  const [visit] = useState(createChatVisit);
  const rooms = useStore(visit.rooms);
  const { selected, openActions } = useStore(visit.store);
  useEffect(() => visit.open(), [visit]);
  return (
    <div className={style.chat}>
      <ScreenHead title={t('messages_title')} />
      <ScreenHead>
        {selected && (
          <>
            <Initial>{letterOf(selected.room)}</Initial>
            <h2>{nameOf(selected.room)}</h2>
          </>
        )}
      </ScreenHead>
      <div className={style.rooms}>
        <WhenLoaded loaded={rooms} icon={MessageSquare} onRetry={() => void visit.load()}>
          {(list) =>
            list.length ? (
              <ul>
                {list.map((room) => (
                  <ChatRow
                    key={room.id}
                    room={room}
                    isSelected={room.id === selected?.room.id}
                    showsActions={room.id === openActions}
                    visit={visit}
                  />
                ))}
              </ul>
            ) : (
              <EmptyState icon={MessageSquare} title={t('messages_no_chats')} />
            )
          }
        </WhenLoaded>
      </div>
      {selected ? (
        <Talk key={selected.room.id} talk={selected.talk} />
      ) : (
        !!rooms.items?.length && <EmptyState icon={MessageSquare} title={t('messages_choose_chat')} />
      )}
    </div>
  );
}
