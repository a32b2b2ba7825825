/*
 * Draws one queued write as a card that folds open to its details and its buttons for sending and
 * removing. It holds no state: the parent passes in whether it is open and how the last single
 * send went, and the card reports back through onSend and onToggle. Sending goes through drainOne
 * and removal through removeQueued, after a question.
 */
import clsx from 'clsx';
import { ChevronRight, RefreshCw, Trash2, TriangleAlert } from 'lucide-react';
import { memo } from 'react';
import { type Translate, useLanguageStore } from '../i18n/languageStore.ts';
import { showAlert, showToast } from '../platform/notices.ts';
import { summarizeEntry } from '../service/queue/entrySummary.ts';
import type { OfflineQueueEntry } from '../service/queue/offlineQueueEntry.ts';
import { drainOne, removeQueued } from '../service/queue/offlineSync.ts';
import type { SingleSendResult } from '../service/queue/replayCore.ts';
import { countedAttempts } from '../service/queue/replayRules.ts';
import { failureText, refusalTextOf } from '../service/refusalText.ts';
import { Button } from '../ui/Button.tsx';
import { EntryDetails } from './EntryDetails.tsx';
import { titleOf } from './FailedEntryCard.tsx';
import { summarizePayload } from './payloadSummary.ts';
import style from './UnsentCard.module.css';

/** The last time that an entry was sent alone; without a result it is under way. */
export interface SingleSend {
  result?: SingleSendResult;
}

interface Props {
  entry: OfflineQueueEntry;
  /**
   * Undefined until the entry has been sent alone from this list.
   */
  lastSend: SingleSend | undefined;
  /** Both are told the id of the entry, so that of hundreds only those are drawn anew that have changed. */
  onSend: (id: string, send: SingleSend) => void;
  open: boolean;
  onToggle: (id: string) => void;
}

/** Made once: an outage of a day leaves hundreds of them. */
const queuedAt = new Intl.DateTimeFormat('de-CH', {
  day: '2-digit',
  month: '2-digit',
  hour: '2-digit',
  minute: '2-digit',
});

/** A write that waits for the service. */
export const QueuedEntryCard = memo(function QueuedEntryCard({ entry, lastSend, onSend, open, onToggle }: Props) {
  const t = useLanguageStore((state) => state.t);
  const summary = summarizeEntry(entry);
  const result = lastSend?.result;
  // Three states come from one value: undefined is idle, {} is under way, and { result } is done.
  const busy = lastSend !== undefined && !result;

  // The empty note goes first and makes the card busy, which also disables removal. The second
  // replaces it with the result and so ends the busy state.
  const send = async () => {
    onSend(entry.id, {});
    onSend(entry.id, { result: await drainOne(entry) });
  };
  const remove = () =>
    showAlert(t('offline_queue_remove_confirm_title'), t('offline_queue_remove_confirm_msg'), [
      { label: t('cancel'), kind: 'cancel' },
      {
        label: t('offline_queue_btn_remove'),
        kind: 'destructive',
        // Runs only once the user has confirmed, and by then the entry may be in use by a send.
        // When removeQueued returns false, the user is told that the queue is busy.
        onPress: () => {
          if (!removeQueued(entry.id)) showToast(t('offline_queue_busy'));
        },
      },
    ]);

  // A stored error is quoted only if countedAttempts is not 0; otherwise the line just says that
  // the ticket is pending. The line below it is about the last single send and appears only when
  // that failed. An entry without a title is named by its reference.
  return (
    <li className={clsx(style.card, result && !result.ok && style.refused)}>
      <button type="button" className={style.head} aria-expanded={open} onClick={() => onToggle(entry.id)}>
        <span className={style.text}>
          <b>{titleOf(summary, t) ?? `${t('offline_failed_ref')} ${summary.offlineRef}`}</b>
          <span>{summarizePayload(entry.data, t)}</span>
          <span className={style.muted}>
            {`${queuedAt.format(entry.createdAt)} · ${entry.attempts}× ${t('offline_queue_entry_attempts')}`}
          </span>
          {entry.lastError && (
            <span className={style.failure}>
              <TriangleAlert />
              {countedAttempts(entry)
                ? t('offline_queue_stuck', { answer: entry.lastError })
                : t('ticket_pending_offline_title')}
            </span>
          )}
          {result && !result.ok && <span className={style.failure}>{resultLine(result, t)}</span>}
        </span>
        <ChevronRight className={clsx(style.chevron, open && style.open)} />
      </button>
      {open && (
        <>
          <div className={style.buttons}>
            <Button icon={RefreshCw} busy={busy} onPress={send}>
              {t('offline_queue_btn_retry')}
            </Button>
            <Button kind="remove" icon={Trash2} disabled={busy} onPress={remove}>
              {t('offline_queue_btn_remove')}
            </Button>
          </div>
          <EntryDetails entry={entry} answer={result?.responseBody} />
        </>
      )}
    </li>
  );
});

/**
 * Busy, waits and held are checked before the status, as they are not refusals and get "…" instead
 * of "✗". With a status the text follows the error code, or a general failure text if the code has
 * none. Without a status it is reported as a network error.
 */
function resultLine({ busy, held, waits, status, errorCode }: SingleSendResult, t: Translate): string {
  if (busy) return `… ${t('offline_queue_busy')}`;
  if (waits) return `… ${t('ticket_pending_offline_badge')}`;
  if (held) return `… ${t('offline_held_location_short')}`;
  return `✗ ${status ? (refusalTextOf(errorCode) ?? failureText(undefined)) : t('tuvo_call_err_network')}`;
}
