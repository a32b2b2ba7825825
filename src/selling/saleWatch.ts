import { useCartStore } from '../cart/cartStore.ts';
import type { Stop } from '../platform/clock.ts';

/** Notices when the sale in the cart ends or another ticket takes its place, until `stop` is called. */
export function watchSale(): { isOver: () => boolean; stop: Stop } {
  let over = false;
  const stop = useCartStore.subscribe((now, before) => {
    const isEmptied = !now.items.length && before.items.length > 0;
    const isReplaced =
      now.loadedTicketId !== before.loadedTicketId || now.splitOriginalTicketId !== before.splitOriginalTicketId;
    if (isEmptied || isReplaced) over = true;
  });
  return { isOver: () => over, stop };
}
