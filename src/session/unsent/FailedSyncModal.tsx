/*
 * Lists the entries that the offline queue store holds as failed, one card each, with at most one
 * card unfolded. The list comes straight from the store, so the dialog follows it while open and
 * shows an empty state once nothing is left.
 */
import { CloudOff, ShieldCheck } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { Dialog } from '../../ui/Dialog.tsx';
import { EmptyState } from '../../ui/EmptyState.tsx';
import { useOfflineQueueStore } from '../offlineQueueStore.ts';
import { FailedEntryCard } from './FailedEntryCard.tsx';
import style from './UnsentCard.module.css';

/** The writes that the service refused: each is sent again or removed by hand. */
export function FailedSyncModal({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const failed = useOfflineQueueStore((state) => state.failed);
  // An id and not a position, so the same card stays open when others leave the list.
  const [openId, setOpenId] = useState<string>();
  // This stands after the hooks because React needs them called in the same order on each render,
  // shown or hidden.
  if (!visible) return null;
  return (
    <Dialog
      title={t('offline_failed_title')}
      subtitle={t('offline_failed_subtitle')}
      size="wide"
      onClose={onClose}
      footer={failed.length > 0 && <ResendIsSafe />}
    >
      {failed.length === 0 && <EmptyState icon={CloudOff} title={t('offline_failed_empty')} />}
      <ul className={style.cards}>
        {failed.map((entry) => (
          <FailedEntryCard
            key={entry.id}
            entry={entry}
            open={entry.id === openId}
            onToggle={() => setOpenId(entry.id === openId ? undefined : entry.id)}
          />
        ))}
      </ul>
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
