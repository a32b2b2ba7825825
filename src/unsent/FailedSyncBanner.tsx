import { useState } from 'react';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { stuckOf } from '../service/queue/offlineSync.ts';
import { decisionsOf } from '../service/queue/refusedSaves.ts';
import { useAuthStore } from '../session/authStore.ts';
import { Banner } from '../ui/Banner.tsx';
import type { SellGoods } from './FailedEntryCard.tsx';
import { FailedSyncModal } from './FailedSyncModal.tsx';

/** Stays in sight until every write that the service refuses, or fails at, is sent or removed. Its dialog opens on request, too. */
export function FailedSyncBanner({ onSell }: { onSell: SellGoods }) {
  const t = useLanguageStore((state) => state.t);
  const count = useOfflineQueueStore(({ failed, queue }) => decisionsOf(failed).length + stuckOf(queue).length);
  const request = useOfflineQueueStore((state) => state.failedViewRequest);
  const [seenRequest, setSeenRequest] = useState(request);
  const [open, setOpen] = useState(false);
  const isLocked = useAuthStore((state) => state.isLocked);
  if (request !== seenRequest) {
    setSeenRequest(request);
    setOpen(true);
  }
  return (
    <>
      {count > 0 && (
        <Banner
          text={t('offline_failed_banner', { count })}
          action={t('offline_failed_show')}
          onPress={() => setOpen(true)}
        />
      )}
      {/* Asked for at a locked register it waits: nobody removes a booking there without signing in. */}
      <FailedSyncModal visible={open && !isLocked} onClose={() => setOpen(false)} onSell={onSell} />
    </>
  );
}
