import { type Fields, fieldsOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { finishWish, type OpenWish, once, openWishes, type Ways } from '../../service/openChoices.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { type cardRefundsBody, type DoneLeg, doneCentsOf } from './cardRefundDone.ts';
import { REFUND_CHECK_TIMEOUT_MS } from './refundFreshness.ts';
import { isCustomerCard } from './refundGuards.ts';
import { type RefundMethod, refundCentsOf } from './refundLegs.ts';
import { areRefunded, type giftCardShare, type RefundLine } from './refundLines.ts';

/*
 * The booking of a refund. It stays on the device until the cashier has read how it ended: the code of a new gift card
 * holds the customer's money, and nobody may have seen it yet.
 */

interface RefundBody {
  items: RefundLine[];
  reason: string;
  refundMethod: 'cash' | 'card' | 'customer_card';
  refundAsGiftcard?: true;
  discountScaleAck: true;
  customer?: object;
  cardRefunds?: ReturnType<typeof cardRefundsBody>;
}

export interface RefundBooking {
  orderId: string;
  orderNumber: string;
  /** As staff know the receipt. */
  receipt?: string;
  /** What had gone back of the receipt before. */
  refundedCents: number;
  body: RefundBody;
  method: RefundMethod;
  isExchange: boolean;
  /** What went back to cards. */
  legs: DoneLeg[];
  /** PostFinance carries a part out later. */
  isScheduled: boolean;
  share?: ReturnType<typeof giftCardShare>;
  /** What the service has said, from right before the slips come out and the drawer opens. */
  followed?: RefundAnswer;
}

export interface RefundAnswer {
  said: Fields;
  /** The service did not say it: the receipt shows that the money went back, be it by this register or by another one. */
  isFound?: true;
}

export interface OpenRefund extends OpenWish {
  noted: RefundBooking;
}

const KIND = 'refund ';

const isReadable = (wish: OpenWish): wish is OpenRefund =>
  Array.isArray(fieldsOf(fieldsOf(wish.noted).body).items) && Array.isArray(fieldsOf(wish.noted).legs);

export const openRefundBookings = async (): Promise<OpenRefund[]> => (await openWishes(KIND)).filter(isReadable);

/** What a refunded receipt tells of the money, in the service's words. */
function foundOn(order: OrderRecord, { refundedCents, method, legs }: RefundBooking): RefundAnswer {
  const refundCents = refundCentsOf(order.refundedCents) - refundedCents;
  const ownCard = (order.payments ?? []).filter(isCustomerCard);
  const ownCardCents = ownCard.reduce((sum, { amountCents }) => sum + refundCentsOf(amountCents), 0);
  const cardCents = method === 'CUSTOMER_CARD' ? Math.min(refundCents, ownCardCents) : doneCentsOf(legs);
  const said = {
    refundCents,
    cashRefundCents: refundCents - cardCents,
    cardSplit: true,
    cardRefundCents: cardCents,
    customerCardRefund: { refundedCents: cardCents },
  };
  return { said, isFound: true };
}

const orderNow = async (orderId: string): Promise<OrderRecord> =>
  (await api.get<OrderRecord>(`/pos/orders/${orderId}`, { timeout: REFUND_CHECK_TIMEOUT_MS })).data;

/** Shows how a refund ended. */
type Follow = (refund: OpenRefund, answer: RefundAnswer) => Promise<unknown>;

const waysOf = (booking: RefundBooking, follow: Follow): Ways<RefundAnswer> => ({
  // What has gone back cannot go back once more.
  asksFirst: true,
  send: async (headers) => {
    const { data } = await api.post(`/pos/orders/${booking.orderId}/refund`, booking.body, { headers });
    return { said: fieldsOf(data) };
  },
  look: async () => {
    const order = await orderNow(booking.orderId);
    return areRefunded(order, booking.body.items) ? foundOn(order, booking) : null;
  },
  follow: (answer, wish) => follow(wish as OpenRefund, answer).then(() => false),
});

/** Books it, once. Fails as the service does. */
export async function bookRefund(booking: RefundBooking, follow: Follow): Promise<void> {
  const { customer: _, ...body } = booking.body;
  const noted: RefundBooking = { ...booking, body };
  await once(KIND + booking.orderId, body, { noted, ...waysOf(booking, follow) });
}

/** Sees to one that was left open, if it is booked: answers whether it is. Rejects while nobody can say. */
export async function finishRefund(refund: OpenRefund, follow: Follow): Promise<boolean> {
  const { noted: booking } = refund;
  if (booking.followed) await follow(refund, booking.followed);
  else if (areRefunded(await orderNow(booking.orderId), booking.body.items))
    await finishWish(refund, waysOf(booking, follow));
  else return false;
  return true;
}
