/*
 * Draws one card per entry and holds for all of them which one is open and how their last single
 * send went.
 */
import { useCallback, useState } from 'react';
import type { OfflineQueueEntry } from '../service/queue/offlineQueueEntry.ts';
import { QueuedEntryCard, type SingleSend } from './QueuedEntryCard.tsx';
import style from './UnsentCard.module.css';

/** Writes that wait for the service. One at a time shows what is in it. */
export function QueuedEntries({ entries }: { entries: readonly OfflineQueueEntry[] }) {
  // Keyed by entry id, and kept here so that a result stays when its card is closed.
  const [singleSends, setSingleSends] = useState<Record<string, SingleSend>>({});
  const [openId, setOpenId] = useState<string>();
  // Builds on the previous state and needs no dependencies, so its identity stays the same and the
  // memoised cards can skip renders. Sends that overlap do not overwrite each other's results.
  const noteSend = useCallback(
    (id: string, send: SingleSend) => setSingleSends((sends) => ({ ...sends, [id]: send })),
    [],
  );
  const toggle = useCallback((id: string) => setOpenId((shown) => (shown === id ? undefined : id)), []);
  return (
    <ul className={style.cards}>
      {entries.map((entry) => (
        <QueuedEntryCard
          key={entry.id}
          entry={entry}
          lastSend={singleSends[entry.id]}
          onSend={noteSend}
          open={entry.id === openId}
          onToggle={toggle}
        />
      ))}
    </ul>
  );
}
