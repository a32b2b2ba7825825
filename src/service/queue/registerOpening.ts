import type { OfflineQueueEntry } from './offlineQueueEntry.ts';
import { useOfflineQueueStore } from './offlineQueueStore.ts';

/*
 * A register day that was opened while the service gave no answer. What is done in it counts only behind its opening: the
 * service would refuse it, or put it into the day before.
 */

export const OPEN_REGISTER_PATH = '/pos/register/open';

/** What the opening of a register that was open already comes to. */
export const OPENED_ELSEWHERE = { openedElsewhere: true };

export const isOpening = ({ method, url }: Pick<OfflineQueueEntry, 'method' | 'url'>): boolean =>
  method.toUpperCase() === 'POST' && url === OPEN_REGISTER_PATH;

/** Whether the service has yet to hear that the register is open. */
export function isOpeningWaiting(): boolean {
  const { queue, failed } = useOfflineQueueStore.getState();
  return queue.some(isOpening) || failed.some(isOpening);
}

/** Whether this write of the queue was made after an opening that has not arrived. */
export function isBehindOpening({ id }: Pick<OfflineQueueEntry, 'id'>): boolean {
  const { queue, failed } = useOfflineQueueStore.getState();
  const opening = queue.findIndex(isOpening);
  // A refused one waits for staff, and its day with it.
  if (opening < 0) return failed.some(isOpening);
  return queue.findIndex((entry) => entry.id === id) > opening;
}
