import { formatPrintTime, PAPER_LOCALE } from '../i18n/printLocale.ts';
import { amountOf, roundChf5, wholeCents } from '../money.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { readPayable } from '../service/orders/payable.ts';
import { isScheduledOrder } from '../service/orders/scheduledOrder.ts';

/** Only restaurants call out order numbers. */
export const orderNumberOnCustomerReceipt = (businessMode: string): boolean => businessMode === 'food';

/** Null without one that can be read. */
export function validTime(value: string | Date | null | undefined): Date | null {
  const time = value ? new Date(value) : null;
  return time && !Number.isNaN(time.getTime()) ? time : null;
}

/** When an accepted order should be ready or delivered; a pre-order has its own time. */
export function onlineOrderReadyAt(order: OrderRecord | null | undefined): Date | null {
  if (!order || isScheduledOrder(order)) return null;
  const estimated = validTime(order.estimatedReadyAt);
  if (estimated) return estimated;
  const minutes = order.estimatedMinutes;
  const accepted = ['ACCEPTED', 'CONFIRMED'].includes(
    String(order.status ?? '')
      .trim()
      .toUpperCase(),
  );
  const updatedAt = validTime(order.updatedAt);
  if (typeof minutes !== 'number' || !Number.isFinite(minutes) || minutes <= 0 || !accepted || !updatedAt) return null;
  return new Date(updatedAt.getTime() + minutes * 60_000);
}

export const formatReadyTime = (time: Date): string => formatPrintTime(time, PAPER_LOCALE);

/** Everything counted as paid, virtual payments too. */
export const receiptPaymentsCents = ({ payments }: OrderRecord): number =>
  (payments ?? []).reduce((sum, { amountCents }) => sum + amountOf(amountCents), 0);

export const isCapturedInFull = ({ totalCents, amountPaidCents, paymentState }: OrderRecord): boolean =>
  Number.isFinite(totalCents) &&
  Number.isFinite(amountPaidCents) &&
  paymentState === 'CAPTURED' &&
  Number(totalCents) > 0 &&
  Number(amountPaidCents) >= Number(totalCents);

/** What the receipt says. The kitchen looks at more, but nothing is left to pay for both alike. */
export function isReceiptPaid(order: OrderRecord): boolean {
  const totalCents = order.totalCents ?? 0;
  if (totalCents <= 0) return true;
  const paidCents = receiptPaymentsCents(order);
  // Cash pays the rounded total that the receipt shows.
  if (paidCents > 0 && paidCents >= Math.min(totalCents, roundChf5(totalCents))) return true;
  return isCapturedInFull(order) || readPayable(order)?.payableCents === 0;
}

export const receiptDeliveryFeeCents = ({ deliveryFeeCents }: OrderRecord): number =>
  Math.max(0, wholeCents(deliveryFeeCents));

/** What points have paid; the booking's answer knows it first. */
export const receiptVPointsCents = (order: OrderRecord, bookedCents = 0): number =>
  Math.max(0, wholeCents(bookedCents || order.vPointsRedeemedCents));
