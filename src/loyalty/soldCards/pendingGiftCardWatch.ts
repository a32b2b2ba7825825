import { every, type Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { onForeground } from '../../platform/foreground.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { usePendingGiftCardStore } from './pendingGiftCardStore.ts';
import { leftCards, soldCards } from './soldCards.ts';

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
  // Read also when a sale keeps the first run from it: the timer must know what is left.
  void Promise.allSettled([usePendingGiftCardStore.getState().refresh(), soldCards.read()]).then(runByItself);
  stops = [
    every(PENDING_GIFTCARD_RETRY_MS, () => {
      if (usePendingGiftCardStore.getState().pending.length || leftCards().length) runByItself();
    }),
    onForeground(runByItself),
    useOfflineQueueStore.subscribe(({ isOnline }, before) => {
      if (isOnline && !before.isOnline) runByItself();
    }),
  ];
  return stopPendingGiftCardWatch;
}
