import { isResting } from './isResting.ts';
import { watchSale } from './saleWatch.ts';
import { useSellingStore } from './sellingStore.ts';

/**
 * Call it before asking the service for something that is meant for the cart. The answer tells, once, whether that may
 * still go into it: not into the next sale or another ticket, nor into one that is being paid, nor while nobody may sell.
 */
export function awaitEntry(): () => boolean {
  const { opening } = useSellingStore.getState();
  const sale = watchSale();
  return () => {
    sale.stop();
    const now = useSellingStore.getState();
    return !sale.isOver() && opening !== null && now.opening === opening && now.checkout === 'idle' && !isResting();
  };
}
