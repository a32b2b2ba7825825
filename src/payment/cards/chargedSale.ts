import { useCartStore } from '../../cart/cartStore.ts';
import { uuid } from '../../platform/uuid.ts';
import type { ChargedSale } from '../../terminals/openCharge.ts';

/** Lines are counted anew in each run of the register. */
let run: string | undefined;

/** Names the sale in the cart for a charge that outlives it. */
export function saleInCart(paymentTypeId: string): ChargedSale {
  run ??= uuid();
  const { loadedTicketId: orderId, items } = useCartStore.getState();
  return { orderId, lines: items.map(({ key }) => `${run}/${key}`), paymentTypeId };
}

/** Whether a card was charged for what the cart holds. Lines may have come to it since, or gone. */
export function isSaleInCart(sale: ChargedSale | undefined): boolean {
  if (!sale) return false;
  const { orderId, lines } = saleInCart('');
  return (!!orderId && orderId === sale.orderId) || sale.lines.some((line) => lines.includes(line));
}
