import { currentUserId } from '../../service/api.ts';
import { errorCodeOf, statusOf } from '../../service/apiFailure.ts';
import type { Send } from '../../service/queue/offlineQueueEntry.ts';
import { isPermanentClientError } from '../../service/queue/replayRules.ts';
import { forgetUnseenSale } from '../../service/queue/unseenSales.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { useCartStore } from '../cartStore.ts';
import { holdPricesOf, soldIn } from '../store/priceHold.ts';

/** A booking that failed. Perhaps it went through all the same, and nothing but this remembers it. */
let failed: { key: string; sale: ReturnType<typeof saleInCart>; voucherRefused: boolean } | undefined;
/** The last booking that got no clear answer, and when it was sent. It may have gone through, whatever a resend is told. */
let unclear: { key: string; sends: Send[] } | undefined;

/**
 * What is sold, and for how much. What may still come to it after a booking that went through unseen is no part of it: a
 * note, a tip, money that is collected.
 */
function saleInCart(): [sold: string, totalCents: number] {
  const cart = useCartStore.getState();
  return [soldIn(cart), cart.getSettleTotalCents()];
}

const isRefused = (error: unknown): boolean => isPermanentClientError(statusOf(error));

/** The sends under this key that got no clear answer. */
export const unclearSendsOf = (key: string | null): Send[] => (unclear && unclear.key === key ? unclear.sends : []);

/** A sale that may be booked keeps its prices: at others it would be booked once more, or not as it was paid. */
function holdTriedPrices(): void {
  holdPricesOf(failed && unclearSendsOf(failed.key).length ? failed.sale[0] : null);
}

/** The key under which the sale in the cart may be booked already. */
export function unclearBookingKey(): string | null {
  const key = bookingKeyAtOpening();
  return unclearSendsOf(key).length ? key : null;
}

/** Whether the sale in the cart may be booked already. What the service says of its ticket then tells nothing of others. */
export const mayBeBooked = (): boolean => unclearBookingKey() !== null;

/** Whether the service has clearly refused each send under this key: nothing was booked. */
export const isSurelyRefused = (key: string, error: unknown): boolean =>
  isRefused(error) && !unclearSendsOf(key).length;

/** Forgets a booking that is through, or surely refused. */
export function forgetTriedBooking(key: string): void {
  if (failed?.key === key) failed = undefined;
  holdTriedPrices();
}

/** The service has no sale of this key: whatever became unclear of its sends, none was booked. */
export function noteUnbooked(key: string): void {
  if (unclear?.key === key) unclear = undefined;
  forgetUnseenSale(key);
  holdTriedPrices();
}

/** Another register was faster with the voucher. */
const VOUCHER_REFUSALS = ['voucher_invalid', 'voucher_insufficient'];

/** Whether the last booking was refused because of its voucher: nothing was booked, and it may leave the cart. */
export const isVoucherRefused = (): boolean => failed?.voucherRefused === true;

/** Waits for the answer to a booking. After a failure the next try carries its key, also if the dialog was closed. */
export async function keepKeyUntilBooked<Answer>(key: string, answer: Promise<Answer>): Promise<Answer> {
  const sale = saleInCart();
  const send = { at: serviceNow(), by: currentUserId() };
  failed = undefined;
  holdTriedPrices();
  try {
    return await answer;
  } catch (error) {
    failed = { key, sale, voucherRefused: VOUCHER_REFUSALS.includes(errorCodeOf(error) ?? '') };
    if (!isRefused(error)) unclear = { key, sends: [...unclearSendsOf(key), send] };
    holdTriedPrices();
    throw error;
  }
}

/** The key with which the payment dialog opens: none, unless the cart is still the one of a failed booking. */
export function bookingKeyAtOpening(): string | null {
  const sale = saleInCart();
  return failed?.sale.every((part, at) => part === sale[at]) ? failed.key : null;
}
