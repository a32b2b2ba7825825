import { useCartStore } from '../cart/cartStore.ts';
import { isResting } from './isResting.ts';
import { watchSale } from './saleWatch.ts';
import { useSellingStore } from './sellingStore.ts';

/**
 * Call it before asking the service for something that is meant for the cart. The answer tells, once, whether that may
 * still go into it: not into the next sale or another ticket, nor into one that is being paid, nor while nobody may sell.
 * `whenOver` hears of it as soon as the sale or the screen has gone on.
 */
export function awaitEntry(whenOver?: () => void): () => boolean {
  const { opening } = useSellingStore.getState();
  const sale = watchSale();
  const isAwaited = () => {
    const now = useSellingStore.getState();
    return !sale.isOver() && opening !== null && now.opening === opening && now.checkout === 'idle';
  };
  const look = () => {
    if (isAwaited()) return;
    stopLooking();
    whenOver?.();
  };
  const stops = whenOver ? [useCartStore.subscribe(look), useSellingStore.subscribe(look)] : [];
  const stopLooking = () => {
    for (const stop of stops.splice(0)) stop();
  };
  return () => {
    sale.stop();
    stopLooking();
    return isAwaited() && !isResting();
  };
}
