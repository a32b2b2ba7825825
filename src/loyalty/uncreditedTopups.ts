import { filledText } from '../platform/outsideData.ts';
import { storedList } from '../platform/storedValues.ts';
import { isVoucherSaleLine } from '../shop/products/catalogue.ts';
import { isTopupProductId } from './bookedCardBalances.ts';

/*
 * Top-ups that a guest has paid and whose card got nothing, since it was closed. Only these may be given back as a refund:
 * what is on a card may have been paid out there already.
 */

/** Ids of their orders. */
const uncredited = storedList('topup_not_credited_v1', (id) => filledText(id) ?? undefined);

const MOST_KEPT = 200;

/** Notes an order, unless it has sold other cards too, which nobody takes back. */
export async function noteUncreditedTopup(orderId: string, productIds: readonly string[]): Promise<void> {
  const cards = productIds.filter(isVoucherSaleLine);
  if (!orderId || cards.length !== 1 || !cards.every(isTopupProductId)) return;
  await uncredited.change((ids) => [...ids.filter((id) => id !== orderId), orderId].slice(-MOST_KEPT));
}

/** After this, `isUncreditedTopup` knows what earlier runs have noted. */
export const readUncreditedTopups = (): Promise<unknown> =>
  uncredited.read().catch((error) => console.warn('[Kundenkarte] Merker nicht lesbar:', error));

export const isUncreditedTopup = (orderId: string): boolean => uncredited.current().includes(orderId);
