import { useCartStore } from '../../cart/cartStore.ts';
import { isNetworkFailure } from '../../session/apiFailure.ts';
import { uuid } from '../../session/uuid.ts';
import { usePaymentStore } from '../paying/paymentStore.ts';
import { collectedMoneyCents } from '../paymentLegs.ts';

/** A booking of which nobody knows whether it went through, and which nothing but this remembers. */
let unclear: { key: string; sale: unknown[] } | undefined;

/** What is paid, and how much of it. The next guest may buy just the same, but then the lines are new. */
function saleInCart(): unknown[] {
  const cart = useCartStore.getState();
  return [
    cart.loadedTicketId ?? cart.items,
    cart.getGrandTotalCents(),
    cart.vPointsRedeem?.amountCents,
    collectedMoneyCents(cart),
  ];
}

/** The key of the booking that is tried now: each resend carries the same one, so that the service books once. */
export function heldBookingKey(): string {
  const bookingKey = usePaymentStore.getState().bookingKey ?? uuid();
  usePaymentStore.setState({ bookingKey });
  return bookingKey;
}

/** Drops this key, unless another booking has begun. */
export function dropBookingKey(key: string): void {
  if (usePaymentStore.getState().bookingKey === key) usePaymentStore.setState({ bookingKey: null });
}

/** Waits for the answer to a booking. Without one, the next try has to carry its key, also after the dialog was closed. */
export async function keepKeyWhileUnclear<Answer>(key: string, answer: Promise<Answer>): Promise<Answer> {
  const sale = saleInCart();
  unclear = undefined;
  try {
    return await answer;
  } catch (error) {
    if (isNetworkFailure(error)) unclear = { key, sale };
    throw error;
  }
}

/** The key with which the payment dialog opens: none, unless the cart is still the one of an unclear payment. */
export function bookingKeyAtOpening(): string | null {
  const sale = saleInCart();
  return unclear?.sale.every((part, at) => part === sale[at]) ? unclear.key : null;
}
