import { useCartStore } from '../cart/cartStore.ts';
import { isResting } from './isResting.ts';
import { useSellingStore } from './sellingStore.ts';

/**
 * Call it before asking the service for something that is meant for the cart. The answer tells, once, whether that may
 * still go into it: not into the next sale or another ticket, nor into one that is being paid, nor while nobody may sell.
 */
export function awaitEntry(): () => boolean {
  const { opening } = useSellingStore.getState();
  let saleIsOver = false;
  const stopWatching = useCartStore.subscribe((now, before) => {
    const isEmptied = !now.items.length && before.items.length > 0;
    const isReplaced =
      now.loadedTicketId !== before.loadedTicketId || now.splitOriginalTicketId !== before.splitOriginalTicketId;
    if (isEmptied || isReplaced) saleIsOver = true;
  });
  return () => {
    stopWatching();
    const now = useSellingStore.getState();
    return !saleIsOver && opening !== null && now.opening === opening && now.checkout === 'idle' && !isResting();
  };
}
