/*
 * Shows a warning banner with the number of unpaid parked tickets, whose button opens a dialog
 * around PendingParkList. The count comes from the same unpaidParksOf that fills the list, so the
 * two agree.
 */
import { Clock } from 'lucide-react';
import { useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { Banner } from '../ui/Banner.tsx';
import { Button } from '../ui/Button.tsx';
import { Modal } from '../ui/dialogs/Modal.tsx';
import { PendingParkList } from './PendingParkList.tsx';
import style from './PendingParksBanner.module.css';
import { unpaidParksOf } from './pendingParks.ts';

/** Says, while parked tickets wait for a connection, that they are safe. */
export function PendingParksBanner() {
  // The selector returns a number, so a change of the queue that leaves the count as it was does
  // not draw the banner anew.
  const count = useOfflineQueueStore((state) => unpaidParksOf(state.queue).length);
  return count > 0 && <ParksWait count={count} />;
}

/**
 * Keeps the open state apart from the count: when the count falls to 0 this unmounts, the dialog
 * goes with it, and the next banner starts closed.
 */
function ParksWait({ count }: { count: number }) {
  const t = useLanguageStore((state) => state.t);
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <>
      <Banner
        tone="warning"
        icon={Clock}
        text={t('pending_parks_banner', { count })}
        action={t('offline_failed_show')}
        onPress={() => setOpen(true)}
      />
      {open && (
        <Modal label={t('pending_parks_title')} className={style.dialog} onClose={close}>
          <div className={style.list}>
            <PendingParkList />
          </div>
          <Button onPress={close}>{t('close')}</Button>
        </Modal>
      )}
    </>
  );
}
