/*
 * Shows the whole queue from the store, with one button that sends all of it through drainQueue.
 * Being offline changes the subtitle, and the icon and hint of the empty state, but does not
 * disable the button. Sending or removing a single entry is left to the cards in QueuedEntries.
 */
import { CloudCheck, CloudOff, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { drainQueue } from '../service/queue/offlineSync.ts';
import { Button } from '../ui/Button.tsx';
import { Dialog } from '../ui/dialogs/Dialog.tsx';
import { EmptyState } from '../ui/lists/EmptyState.tsx';
import { ResendIsSafe } from './FailedSyncModal.tsx';
import { QueuedEntries } from './QueuedEntries.tsx';
import style from './UnsentCard.module.css';

/** The writes that wait for the service, each with a way to send it at once or to give it up. */
export function OfflineQueueModal({ visible, onClose }: { visible: boolean; onClose: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const { queue, isOnline, isDraining } = useOfflineQueueStore();
  // Covers the run started by this button, while isDraining from the store covers one begun
  // elsewhere. Either keeps the button busy.
  const [sendsAll, setSendsAll] = useState(false);
  // Comes after the hooks, so that showing and hiding the dialog does not change their number
  // between renders.
  if (!visible) return null;
  const sendAll = async () => {
    setSendsAll(true);
    await drainQueue();
    setSendsAll(false);
  };
  const subtitle = t('offline_queue_subtitle', { count: queue.length });
  return (
    <Dialog
      title={t('offline_queue_title')}
      subtitle={isOnline ? subtitle : `${subtitle} · ${t('offline_queue_offline_now')}`}
      size="wide"
      onClose={onClose}
      footer={
        queue.length > 0 && (
          <div className={style.foot}>
            <ResendIsSafe />
            <Button kind="primary" main wide icon={RefreshCw} busy={sendsAll || isDraining} onPress={sendAll}>
              {t('offline_queue_btn_retry_all')}
            </Button>
          </div>
        )
      }
    >
      {queue.length === 0 && (
        <EmptyState
          icon={isOnline ? CloudCheck : CloudOff}
          title={t('offline_queue_empty')}
          hint={isOnline ? undefined : t('offline_sell_on')}
        />
      )}
      <QueuedEntries entries={queue} />
    </Dialog>
  );
}
