import { useCartStore } from '../../cart/cartStore.ts';
import { uuid } from '../../session/uuid.ts';
import { usePaymentStore } from '../paying/paymentStore.ts';
import { collectedMoneyCents } from '../paymentLegs.ts';

/** The payment of a loaded order of which nobody knows whether it was booked. */
let unclear: { key: string; sale: string } | undefined;

/** What is paid, and how much of it. */
function saleInCart(): string {
  const cart = useCartStore.getState();
  return [
    cart.loadedTicketId,
    cart.getGrandTotalCents(),
    cart.vPointsRedeem?.amountCents,
    collectedMoneyCents(cart),
  ].join('|');
}

/** The key of the booking that is tried now: each resend carries the same one, so that the service books once. */
export function heldBookingKey(): string {
  const bookingKey = usePaymentStore.getState().bookingKey ?? uuid();
  usePaymentStore.setState({ bookingKey });
  return bookingKey;
}

/** Drops this key, unless another booking has begun. */
export function dropBookingKey(key: string): void {
  if (unclear?.key === key) unclear = undefined;
  if (usePaymentStore.getState().bookingKey === key) usePaymentStore.setState({ bookingKey: null });
}

/** Nothing else remembers such a payment: the next try has to carry its key, also after the dialog was closed. */
export function keepUnclearBookingKey(key: string): void {
  unclear = { key, sale: saleInCart() };
}

/** The key with which the payment dialog opens: none, unless the cart is still the one of an unclear payment. */
export const bookingKeyAtOpening = (): string | null => (unclear?.sale === saleInCart() ? unclear.key : null);
