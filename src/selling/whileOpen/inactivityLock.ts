import { after, type Stop } from '../../platform/clock.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { isSaleDialogOpen } from '../saleDialogs.ts';

/** The keys of the system's own keyboard touch no part of the page; what they type tells of them. */
const TOUCHES = ['pointerdown', 'input'];

/**
 * Locks the register when nobody has touched the screen for so many seconds, wherever, dialogs included; 0 is never. A
 * sale that is being completed and an order that waits for an answer hold it back. The answer ends it.
 */
export function lockWhenInactive(seconds: number): Stop {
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
  for (const kind of TOUCHES) addEventListener(kind, touch, { capture: true });
  return () => {
    for (const kind of TOUCHES) removeEventListener(kind, touch, { capture: true });
    stop();
  };
}
