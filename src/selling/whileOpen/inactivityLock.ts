import { after, type Stop } from '../../platform/clock.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isSaleDialogOpen } from '../saleDialogs.ts';

/**
 * Locks the register when nobody has touched the screen for so many seconds; 0 is never. A sale that is being completed
 * and an order that waits for an answer hold it back.
 */
export function createInactivityLock(seconds: number): { touch: () => void; end: Stop } {
  let stop: Stop = () => {};

  function touch(): void {
    stop();
    if (seconds > 0) stop = after(seconds * 1000, lock);
  }

  function lock(): void {
    const { user, isLocked, lockRegister } = useAuthStore.getState();
    if (isSaleDialogOpen() || useOrdersStore.getState().pendingOverlay) touch();
    else if (user && !isLocked) void lockRegister();
  }

  touch();
  return { touch, end: () => stop() };
}
