import { roundChf5, wholeCents } from '../../money.ts';
import { isRealPayment, type OrderRecord } from '../../service/orders/orderRecord.ts';
import { readPayable } from '../../service/orders/payable.ts';

/** What a kitchen bon says about the money. */
export interface KitchenPaidStatus {
  paid: boolean;
  /** Still to be collected, a multiple of 5 Rappen; null when nothing is known to be open. */
  openCents: number | null;
}

/** By how much real payments may fall short of the total and still pay all of it. */
const TOLERANCE_CENTS = 5;

const PAID: KitchenPaidStatus = { paid: true, openCents: null };
const notPaid = (openCents = 0): KitchenPaidStatus => ({
  paid: false,
  openCents: roundChf5(openCents) > 0 ? roundChf5(openCents) : null,
});

/** Whether the kitchen may treat the order as paid; stricter than the receipt, since virtual payments don't count. */
export function kitchenPaidStatus(order: OrderRecord | null | undefined): KitchenPaidStatus {
  if (typeof order !== 'object' || order === null) return notPaid();
  const state = String(order.paymentState ?? '').toUpperCase();
  if (['REFUNDED', 'PARTIALLY_REFUNDED', 'FAILED'].includes(state) || !Number.isFinite(order.totalCents))
    return notPaid();
  if (order.paymentMethod?.toLowerCase() === 'invoice' && state !== 'CAPTURED') return notPaid();
  const totalCents = Math.round(order.totalCents ?? 0);
  if (totalCents <= 0 || state === 'CAPTURED' || state === 'AUTHORIZED') return PAID;
  if (order.paymentIntentId?.trim() || order.ticketStatus === 'PAID') return PAID;

  const payments = (order.payments ?? []).filter(isRealPayment);
  const paidCents = payments.reduce((sum, { amountCents }) => sum + wholeCents(amountCents), 0);
  if (paidCents > 0 && paidCents + TOLERANCE_CENTS >= totalCents) return PAID;
  const payable = readPayable(order);
  if (!payable) return notPaid(paidCents > 0 ? totalCents - paidCents : 0);
  if (payable.payableCents === 0) return PAID;
  return notPaid(payable.payableCents < totalCents ? payable.payableCents : 0);
}
