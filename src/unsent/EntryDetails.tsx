/*
 * Lists the id and the data of an entry, and below them the answer, unless that is empty, null or
 * otherwise falsy. Data and answer go through `readable`, which indents them as JSON.
 */
import { useLanguageStore } from '../i18n/languageStore.ts';
import type { OfflineQueueEntry } from '../service/queue/offlineQueueEntry.ts';
import style from './EntryDetails.module.css';

interface Props {
  entry: Pick<OfflineQueueEntry, 'id' | 'data'>;
  /** What the service answered to it last. */
  answer?: unknown;
}

/** What support needs to know of an unsent write. */
export function EntryDetails({ entry: { id, data }, answer }: Props) {
  const t = useLanguageStore((state) => state.t);
  return (
    <dl className={style.details}>
      <dt>{t('offline_queue_idempotency_key')}</dt>
      <dd>
        <code>{id}</code>
      </dd>
      <dt>{t('offline_queue_payload_title')}</dt>
      <dd>
        <pre>{readable(data)}</pre>
      </dd>
      {Boolean(answer) && (
        <>
          <dt>{t('offline_queue_server_response')}</dt>
          <dd>
            <pre>{readable(answer)}</pre>
          </dd>
        </>
      )}
    </dl>
  );
}

/**
 * `JSON.stringify` gives undefined for undefined or a function, and throws on a cycle or a BigInt.
 * Either way `String` takes over, so that such a value does not break the drawing.
 */
function readable(value: unknown): string {
  try {
    return JSON.stringify(value, null, 2) ?? String(value);
  } catch {
    return String(value);
  }
}
