/*
 * Lists the refused writes as cards and the stuck ones through QueuedEntries, both read from the
 * offline queue store, and draws nothing while not visible. A press on resend goes through
 * resendFailed, whose result picks the toast or alert. One refused card at most is open at a time,
 * while several can be under way at once.
 */
import { CloudCheck, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { showAlert, showToast } from '../platform/notices.ts';
import type { FailedEntry } from '../service/queue/offlineQueueEntry.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { resendFailed, stuckOf } from '../service/queue/offlineSync.ts';
import { decisionsOf } from '../service/queue/refusedSaves.ts';
import { Dialog } from '../ui/dialogs/Dialog.tsx';
import { EmptyState } from '../ui/lists/EmptyState.tsx';
import { FailedEntryCard, type SellGoods } from './FailedEntryCard.tsx';
import { QueuedEntries } from './QueuedEntries.tsx';
import style from './UnsentCard.module.css';

interface Props {
  visible: boolean;
  onClose: () => void;
  onSell: SellGoods;
}

/** The writes that the service refused: each is sent again or removed by hand. Behind them those that alone do not get through. */
export function FailedSyncModal({ visible, onClose, onSell }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { failed, queue } = useOfflineQueueStore();
  const [openId, setOpenId] = useState<string>();
  // Holds a list because resends may overlap: each adds its own id and later takes out just that
  // one, so the other cards stay busy.
  const [busyIds, setBusyIds] = useState<readonly string[]>([]);
  // Stands below the hooks, which React needs in the same order on each render. The state outlives
  // a closed dialog as long as this component stays mounted, so the same card is open when it is
  // shown again.
  if (!visible) return null;
  const stuck = stuckOf(queue);
  const isEmpty = !failed.length && !stuck.length;
  // Closes the dialog only if onSell reports success, and hands the answer on to the card that
  // asked.
  const sell: SellGoods = async (goods, tableNumber) => {
    const isSold = await onSell(goods, tableNumber);
    if (isSold) onClose();
    return isSold;
  };
  const resend = async (entry: FailedEntry) => {
    setBusyIds((ids) => [...ids, entry.id]);
    const result = await resendFailed(entry);
    setBusyIds((ids) => ids.filter((id) => id !== entry.id));
    // The order matters if several flags are set: ok wins over busy, and busy over held. Any other
    // failure raises no notice here.
    if (result.ok) showToast(t('offline_failed_resend_ok'));
    else if (result.busy) showToast(t('offline_queue_busy'));
    else if (result.held) showAlert(t('offline_held_location_title'), t('offline_held_location_short'));
  };
  return (
    <Dialog
      title={t('offline_failed_title')}
      subtitle={t('offline_failed_subtitle')}
      size="wide"
      onClose={onClose}
      footer={!isEmpty && <ResendIsSafe />}
    >
      {isEmpty && <EmptyState icon={CloudCheck} title={t('offline_failed_empty')} />}
      {failed.length > 0 && (
        <ul className={style.cards}>
          {decisionsOf(failed).map((entry) => (
            <FailedEntryCard
              key={entry.id}
              entry={entry}
              busy={busyIds.includes(entry.id)}
              onResend={() => resend(entry)}
              onSell={sell}
              open={entry.id === openId}
              onToggle={() => setOpenId(entry.id === openId ? undefined : entry.id)}
            />
          ))}
        </ul>
      )}
      {stuck.length > 0 && <QueuedEntries entries={stuck} />}
    </Dialog>
  );
}

export function ResendIsSafe() {
  const t = useLanguageStore((state) => state.t);
  return (
    <p className={style.safe}>
      <ShieldCheck />
      {t('offline_queue_idempotency_hint')}
    </p>
  );
}
