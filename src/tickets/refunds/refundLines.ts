import { isTopupProductId } from '../../loyalty/bookedCardBalances.ts';
import { codeForLog, isGiftCardCode } from '../../loyalty/soldCards/cardCodes.ts';
import { isUncreditedTopup } from '../../loyalty/uncreditedTopups.ts';
import { formatFrancs } from '../../money.ts';
import { textOf } from '../../platform/outsideData.ts';
import { lineGrossCents } from '../../service/orders/lineGross.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { refundCentsOf } from './refundLegs.ts';

/** What goes back, and what it has cost. */

export interface RefundLine {
  itemId: string;
  quantity: number;
}

const leftOf = ({ quantity, refundedQuantity }: OrderLine): number => (quantity ?? 0) - refundCentsOf(refundedQuantity);

/** All of the receipt that was not refunded before. Of one with a top-up that reached no card, that money comes first, alone. */
function returnedLines({ id, items }: OrderRecord): OrderLine[] {
  const left = (items ?? []).filter((line) => leftOf(line) > 0);
  const topups = isUncreditedTopup(id) ? left.filter(({ productId }) => isTopupProductId(productId ?? '')) : [];
  return topups.length ? topups : left;
}

export const refundLinesOf = (order: OrderRecord): RefundLine[] =>
  returnedLines(order).map((line) => ({ itemId: line.id ?? '', quantity: leftOf(line) }));

/** Whether nothing is left of these lines. */
export const areRefunded = ({ items }: OrderRecord, lines: readonly RefundLine[]): boolean =>
  !(items ?? []).some((line) => leftOf(line) > 0 && lines.some(({ itemId }) => itemId === line.id));

const costOf = (lines: readonly OrderLine[], piecesOf: (line: OrderLine) => number): number =>
  lines.reduce((total, line) => total + (lineGrossCents(line) / (line.quantity || 1)) * piecesOf(line), 0);

/** What the lines that come back have cost, before a discount on the whole bill. */
const returnedCents = (order: OrderRecord): number => Math.round(costOf(returnedLines(order), leftOf));

/** What can come back at most. */
export const refundableCents = (order: OrderRecord): number =>
  Math.min(returnedCents(order), refundCentsOf(order.totalCents) - refundCentsOf(order.refundedCents));

/** The part of the returned goods that a gift card has paid, as texts name it. No way of refunding brings that back. */
export function giftCardShare(order: OrderRecord): { amount: string; code: string } | undefined {
  const code = textOf(order.couponCode);
  const soldCents = costOf(order.items ?? [], ({ quantity }) => quantity ?? 0);
  if (!isGiftCardCode(code) || !soldCents) return undefined;
  const cents = Math.round((refundCentsOf(order.discountCents) * returnedCents(order)) / soldCents);
  return cents ? { amount: formatFrancs(cents), code: codeForLog(code) } : undefined;
}
