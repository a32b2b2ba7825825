import clsx from 'clsx';
import { MessageSquare } from 'lucide-react';
import { useEffect, useRef } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { after } from '../../platform/clock.ts';
import { Button } from '../../ui/Button.tsx';
import { TextInput } from '../../ui/fields/TextInput.tsx';
import { WhenLoaded } from '../WhenLoaded.tsx';
import { type ChatMessage, chatTime } from './chatRoom.ts';
import type { ChatTalk } from './chatTalk.ts';
import style from './Talk.module.css';

const MAX_LETTERS = 2000;

/** What a customer and the shop have written to each other, and the next answer. */
export function Talk({ talk }: { talk: ChatTalk }) {
  const messages = useStore(talk.messages);
  return (
    <section className={style.talk}>
      <div className={style.place}>
        <WhenLoaded loaded={messages} icon={MessageSquare} onRetry={() => void talk.load()}>
          {(list) => <Messages messages={list} />}
        </WhenLoaded>
      </div>
      <Answer talk={talk} />
    </section>
  );
}

function Messages({ messages }: { messages: readonly ChatMessage[] }) {
  const scroller = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLUListElement>(null);
  // The newest message stays in sight, however the content grows.
  useEffect(() => {
    const toEnd = () => scroller.current?.scrollTo({ top: scroller.current.scrollHeight });
    const watch = new ResizeObserver(toEnd);
    if (content.current) watch.observe(content.current);
    return () => watch.disconnect();
  }, []);
  // Also for whoever has scrolled up to read what the answer is about.
  const newest = messages.at(-1);
  const lastSent = newest?.senderType === 'owner' ? newest.id : undefined;
  useEffect(() => {
    if (!lastSent) return;
    return after(100, () => scroller.current?.scrollTo({ top: scroller.current.scrollHeight, behavior: 'smooth' }));
  }, [lastSent]);
  return (
    <div ref={scroller} className={style.said}>
      <ul ref={content}>
        {messages.map(({ id, message, createdAt, senderType }) => (
          <li key={id} className={clsx(style.bubble, senderType === 'owner' && style.ours)}>
            {message}
            <time>{chatTime(createdAt)}</time>
          </li>
        ))}
      </ul>
    </div>
  );
}

function Answer({ talk }: { talk: ChatTalk }) {
  const t = useLanguageStore((state) => state.t);
  const { typed, sending } = useStore(talk.writing);
  const isReady = typed.trim() !== '';
  return (
    <div className={style.answer}>
      <TextInput
        value={typed}
        onChange={talk.type}
        grows
        maxLength={MAX_LETTERS}
        placeholder={t('messages_type_message')}
        label={t('messages_type_message')}
      />
      <Button
        kind={isReady ? 'primary' : 'secondary'}
        main
        disabled={!isReady}
        busy={sending}
        label={t('messages_send')}
        onPress={() => void talk.send()}
      >
        {!sending && t('messages_send')}
      </Button>
    </div>
  );
}
