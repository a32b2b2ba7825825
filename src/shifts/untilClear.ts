import { after, type Stop } from '../platform/clock.ts';
import { currentUserId } from '../service/api.ts';

const LOOK_AGAIN_MS = 10_000;

/**
 * For what was sent to the service without an answer. The function that comes back looks at once, and then again and again
 * until all is clear or nobody is signed in: the next sign-in begins anew. A call while it looks changes nothing.
 */
export function untilClear(look: () => Promise<boolean>): () => Promise<void> {
  let stopWaiting: Stop = () => {};
  let isLooking = false;
  return async function settle(): Promise<void> {
    if (isLooking) return;
    stopWaiting();
    isLooking = true;
    const isClear = !currentUserId() || (await look().catch(() => false));
    isLooking = false;
    if (!isClear) stopWaiting = after(LOOK_AGAIN_MS, () => void settle());
  };
}
