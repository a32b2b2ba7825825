import { useCartStore } from '../../cart/cartStore.ts';
import { cartHolds } from '../../cart/store/cartState.ts';
import { isCoursePrintEffective } from '../../printing/kitchen/coursePrint.ts';
import { heldItems } from '../../printing/kitchen/courseRules.ts';
import { letGoOfDue, noteDue, noteDueFirst, settleDue } from '../../printing/kitchen/dueLines.ts';
import { offerDueLines } from '../../printing/kitchen/dueOffers.ts';
import { withoutIds } from '../../printing/kitchen/kitchenRecord.ts';
import { getPrintedSnapshot } from '../../printing/kitchen/printedLines.ts';
import { unprintedAgainst } from '../../printing/kitchen/printedUnits.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import type { PreparedSale } from './prepareSale.ts';

/*
 * What the kitchen gets of a sale, on disk before anything of the sale is sent. The steps after the sale print it.
 */

/** The sale that was tried last and is not booked, or not surely: its lines may be on a ticket already. */
let tried: { orderId: string; key: string } | undefined;

/** Without its ticket's lines, but with the courses that come out with a payment. */
function newLines({ cart, body }: PreparedSale): OrderLine[] {
  const { loadedTicketItems } = cart;
  if (!loadedTicketItems) return body.items;
  // The ticket's first course may have been paid apart.
  const all = [...loadedTicketItems, { course: 1 }];
  const held = isCoursePrintEffective(loadedTicketItems) ? heldItems(loadedTicketItems, [], all) : [];
  return [...unprintedAgainst(aggregate(loadedTicketItems), body.items), ...held];
}

/** An order from outside leaves no copy of its payment on the disk: this has to be there first. */
async function noteOrder({ body }: PreparedSale, orderId: string, key: string): Promise<void> {
  const lines = unprintedAgainst(await getPrintedSnapshot(orderId), body.items);
  await noteDueFirst(orderId, { key, by: 'payment', lines });
}

/** Notes the sale's lines under the order that they are on, or are to be on: its key while it has no id. */
export async function noteSaleDue(sale: PreparedSale, key: string): Promise<void> {
  const { cart } = sale;
  const orderId = cart.loadedTicketId ?? key;
  if (tried && tried.key !== key) dropTriedSale();
  tried = { orderId, key };
  if (cartHolds(cart, 'order')) return noteOrder(sale, orderId, key);
  const lines = newLines(sale);
  // What guests pay apart has lines of its own: those of the ticket may stay there with the rest of them.
  void noteDue(orderId, { key, by: 'sale', lines: cartHolds(cart, 'part') ? withoutIds(lines) : lines });
}

/** The sale is booked; what it brings to the kitchen is in the hands of the steps after it. */
export function endTriedSale(): void {
  tried = undefined;
}

/** The service has refused the sale's lines: nobody cooks them. */
export function dropTriedSale(): void {
  if (!tried) return;
  void settleDue(tried.orderId, tried.key);
  tried = undefined;
}

/** The booking failed. Whoever goes on to another sale instead of trying again may leave the kitchen without dishes. */
export function offerOnceGivenUp(): void {
  const sale = useCartStore.getState();
  const stop = useCartStore.subscribe(({ items, loadedTicketId }) => {
    if (items.length && loadedTicketId === sale.loadedTicketId) return;
    stop();
    if (!tried) return;
    const { orderId, key } = tried;
    tried = undefined;
    letGoOfDue(orderId, key);
    void offerDueLines(orderId);
  });
}
