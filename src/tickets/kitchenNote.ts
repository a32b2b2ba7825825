import { lastKnownTicket, ticketInCart } from '../cart/loaded/loadedTicketBase.ts';
import type { CartStore } from '../cart/store/cartActions.ts';
import { waitedWith } from '../printing/kitchen/kitchenCourses.ts';
import { knownDishes } from '../printing/kitchen/knownDishes.ts';
import type { Note } from '../printing/kitchen/untold.ts';
import type { OrderLine, OrderRecord } from '../service/orders/orderRecord.ts';
import { useOrdersStore } from '../service/orders/ordersStore.ts';

/** What the kitchen is to hear once the cart is parked or paid with these lines, under the key of that write. */
export function kitchenNoteOf(cart: CartStore, lines: OrderLine[], { key, by }: Pick<Note, 'key' | 'by'>): Note {
  const { loadedTicketId, loadedTicketItems: items, loadedHeldCourses: heldCourses } = cart;
  // A payment that fell through has saved the ticket already.
  const ticket: Partial<OrderRecord> = ticketInCart(loadedTicketId) ?? { items, heldCourses };
  // Since it was loaded, a course may have begun at another register.
  const heard = useOrdersStore.getState().posOrders.find(({ id }) => id === loadedTicketId);
  const waited = waitedWith((heard?.updatedAt ?? '') > (ticket.updatedAt ?? '') ? { ...heard } : ticket);
  return { key, by, orderId: loadedTicketId ?? key, before: ticket.items ?? [], waited, after: lines };
}

/** Whether an order from outside was printed when it was accepted, although this register keeps no record of it. */
const isInKitchen = ({ status, source }: Partial<OrderRecord>): boolean =>
  !!status && status !== 'SUBMITTED' && !['KIOSK', 'QR'].includes(source ?? '');

/** The same for an order from outside, which is only paid here: the kitchen may have got it when it came. */
export async function kitchenNoteOfOrder(cart: CartStore, lines: OrderLine[], key: string): Promise<Note> {
  const { loadedTicketId: orderId, loadedTicketItems: items } = cart;
  const known = await knownDishes(orderId ?? '');
  const before = known ?? (isInKitchen(lastKnownTicket(orderId) ?? {}) ? items : null) ?? [];
  return { key, by: 'sale', orderId: orderId ?? key, before, after: lines };
}
