import { every, type Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { onForeground } from '../../platform/foreground.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { usePendingGiftCardStore } from './pendingGiftCardStore.ts';
import { leftCards, takeOverOlderList } from './soldCards.ts';

export const PENDING_GIFTCARD_RETRY_MS = 60000;

function runByItself(): void {
  if (!useOfflineQueueStore.getState().isOnline) return;
  usePendingGiftCardStore
    .getState()
    .run('auto')
    .catch((error) => console.warn('[Gutschein] automatisches Nachholen gescheitert:', messageOf(error)));
}

let stops: Stop[] = [];

export function stopPendingGiftCardWatch(): void {
  for (const stop of stops) stop();
  stops = [];
}

/** Fetches the codes of gift cards that were paid without getting one; the answer ends it. One watch at a time. */
export function startPendingGiftCardWatch(): Stop {
  stopPendingGiftCardWatch();
  const begin = async () => {
    await takeOverOlderList().catch((error) =>
      console.warn('[Gutschein] Merker beim Start nicht lesbar:', messageOf(error)),
    );
    // Read also when a sale keeps the first run from it: the timer must know what is left.
    await usePendingGiftCardStore.getState().refresh();
    runByItself();
  };
  void begin();
  stops = [
    every(PENDING_GIFTCARD_RETRY_MS, () => {
      if (leftCards().length) runByItself();
    }),
    onForeground(runByItself),
    useOfflineQueueStore.subscribe(({ isOnline }, before) => {
      if (isOnline && !before.isOnline) runByItself();
    }),
  ];
  return stopPendingGiftCardWatch;
}
