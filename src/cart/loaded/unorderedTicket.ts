import type { CartChange } from '../store/cartActions.ts';
import { type CartState, EMPTY_CART } from '../store/cartState.ts';

/*
 * Guests who were seated and have not ordered yet have a ticket without lines. Nobody sees it in an empty cart, and the next
 * guests would order on it and pay with the deposit of those. So it leaves the cart as soon as that is meant for others,
 * and stays open at its own table.
 */

/** Neither the loaded ticket nor the cart has lines. */
const isUnordered = ({ items, loadedTicketItems }: CartState): boolean =>
  !items.length && loadedTicketItems?.length === 0;

/** The cart without such a ticket and all that belongs to its guests; money that waits in it was taken with its tip. */
export function withoutUnorderedTicket(cart: CartState): CartChange {
  if (!isUnordered(cart)) return {};
  const { paidSplitLegs, chargedCard } = cart;
  return { ...EMPTY_CART, paidSplitLegs, chargedCard, tipCents: paidSplitLegs || chargedCard ? cart.tipCents : 0 };
}

/** Another table or none, another order type, or a customer who is not the one of the ticket. */
function isForOthers(cart: CartState, change: CartChange): boolean {
  const { tableNumber = cart.tableNumber, fulfillmentType = cart.fulfillmentType } = change;
  const name = change.phoneCustomer?.name ?? change.businessCustomer?.companyName ?? change.customer?.name;
  // A ticket that is at no table yet gets one.
  const hasOtherTable = !!cart.tableNumber && tableNumber !== cart.tableNumber;
  return hasOtherTable || fulfillmentType !== cart.fulfillmentType || (!!name && name !== cart.customer?.name);
}

/** A change of the cart, before which the ticket of guests who have not ordered yet leaves it where it has to. */
export const leavingUnorderedTicket = (cart: CartState, change: CartChange): CartChange =>
  change.loadedTicketItems === undefined && isForOthers(cart, change)
    ? { ...withoutUnorderedTicket(cart), ...change }
    : change;
