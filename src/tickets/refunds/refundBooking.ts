import { type Fields, fieldsOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { isOfTheMoment, isRefused } from '../../service/apiFailure.ts';
import { type OpenWish, once, openWishes } from '../../service/openChoices.ts';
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

const send = async ({ orderId }: RefundBooking, key: string, body: RefundBody): Promise<RefundAnswer> => {
  const headers = { 'Idempotency-Key': key };
  return { said: fieldsOf((await api.post(`/pos/orders/${orderId}/refund`, body, { headers })).data) };
};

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

/** What the service has made of an earlier try; null when nothing. Rejects while nobody can say. */
export async function findRefund({ key, noted: booking }: OpenRefund): Promise<RefundAnswer | null> {
  if (booking.followed) return booking.followed;
  const { data: order } = await api.get<OrderRecord>(`/pos/orders/${booking.orderId}`, {
    timeout: REFUND_CHECK_TIMEOUT_MS,
  });
  if (!areRefunded(order, booking.body.items)) return null;
  // Nothing of it can go back once more. But many a service says again what it has made of the first try.
  return send(booking, key, booking.body).catch((error) => {
    if (!isRefused(error) || isOfTheMoment(error)) throw error;
    return foundOn(order, booking);
  });
}

/** Books it, once, and shows how it ended. Fails as the service does. */
export async function bookRefund(
  booking: RefundBooking,
  follow: (refund: OpenRefund, answer: RefundAnswer) => Promise<unknown>,
): Promise<void> {
  const { customer: _, ...body } = booking.body;
  await once<RefundAnswer>(KIND + booking.orderId, body, {
    noted: { ...booking, body } satisfies RefundBooking,
    send: ({ 'Idempotency-Key': key }) => send(booking, key, booking.body),
    look: (wish) => findRefund(wish as OpenRefund),
    follow: (answer, wish) => follow(wish as OpenRefund, answer).then(() => false),
  });
}
