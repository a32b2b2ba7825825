import { useCartStore } from '../cartStore.ts';
import { collectedMoneyOf } from '../collected/paymentLegs.ts';

/**
 * Before an order at another table begins: the ticket of guests who have not ordered yet stays where they sit. Nobody sees
 * it in an empty cart, and the next guests would pay with the deposit of those.
 */
export function leaveUnorderedTicket(tableNumber: string): void {
  const cart = useCartStore.getState();
  const { items, loadedTicketId, loadedTableNumber, fulfillmentType } = cart;
  if (!loadedTicketId || items.length || loadedTableNumber === tableNumber || collectedMoneyOf(cart)) return;
  cart.clearCart();
  cart.setFulfillmentType(fulfillmentType);
}
