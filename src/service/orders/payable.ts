import { amountOf, roundChf5, wholeNumberOf } from '../../money.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { isRealPayment, type OrderPayment, type OrderRecord } from './orderRecord.ts';

/*
 * An order without ticket number that is loaded into the cart is charged at what the service says is still payable,
 * and not at all when it is closed, paid, or being paid online.
 */

/** What the service says is still to be paid on an order. */
export interface Payable {
  pricingVersion: 1;
  totalCents: number;
  payableCents: number;
  discountCents: number;
  vPointsRedeemedCents: number;
  roundingCents: number;
  tipCents: number;
  unitPriceProjected: boolean;
}

export type SettleBlockReason = 'order_closed' | 'online_payment_open' | 'already_paid' | 'partially_paid';

export interface LoadedSettle {
  orderId: string;
  payable: Payable | null;
  blockReason: SettleBlockReason | null;
  summary: LoadedOrderSummary | null;
  /** For each line what it was stored at, or null. */
  lineGrossCents: (number | null)[];
}

/** How the payable amount comes about. */
export interface LoadedOrderSummary {
  rows: SummaryRow[];
  goodsCents: number;
  totalCents: number;
  paidCents: number;
  payableCents: number;
  dueCents: number;
}

export interface SummaryRow {
  /** The row's text is "loaded_order_row_" and this key. */
  key:
    | 'goods'
    | 'voucher'
    | 'discount'
    | 'vpoints'
    | 'delivery'
    | 'service'
    | 'rounding'
    | 'other'
    | 'total'
    | 'paid'
    | 'cash_rounding'
    | 'payable';
  /** Deductions are negative. */
  cents: number;
  /** The end of the voucher's code. */
  hint?: string;
}

type MaybeOrder = OrderRecord | null | undefined;

/** By how much real payments may fall short of the total and still pay all of it. */
const PAID_TOLERANCE_CENTS = 5;

const upper = (text: string | null | undefined): string => String(text ?? '').toUpperCase();
const atLeastZero = (value: unknown): number => Math.max(0, wholeNumberOf(value) ?? 0);
const sumOf = (payments: OrderPayment[]): number =>
  payments.reduce((sum, { amountCents }) => sum + amountOf(amountCents), 0);

/** The amount to collect for a payable one: to 5 Rappen. */
export const dueCentsFor = roundChf5;

/** The payable block of an order, unless it is absent, of another version, or does not fit the order. */
export function readPayable(order: MaybeOrder): Payable | null {
  const block = fieldsOf(order?.payable);
  if (block.pricingVersion !== 1) return null;
  const totalCents = wholeNumberOf(block.totalCents);
  const payableCents = wholeNumberOf(block.payableCents);
  if (totalCents === null || payableCents === null || payableCents < 0 || payableCents > totalCents) return null;
  if ((wholeNumberOf(order?.totalCents) ?? totalCents) !== totalCents) return null;
  return {
    pricingVersion: 1,
    totalCents,
    payableCents,
    discountCents: atLeastZero(block.discountCents),
    vPointsRedeemedCents: atLeastZero(block.vPointsRedeemedCents),
    roundingCents: wholeNumberOf(block.roundingCents) ?? 0,
    tipCents: atLeastZero(block.tipCents),
    unitPriceProjected: block.unitPriceProjected === true,
  };
}

export function isOrderAlreadyPaid(order: MaybeOrder): boolean {
  if (!order) return false;
  if (order.paymentStatus === 'BEZAHLT' || order.paymentIntentId || order.ticketStatus === 'PAID') return true;
  if (['CAPTURED', 'AUTHORIZED'].includes(upper(order.paymentState))) return true;
  const totalCents = amountOf(order.totalCents);
  const payments = order.payments ?? [];
  const realCents = sumOf(payments.filter(isRealPayment));
  if (totalCents > 0 && realCents > 0 && realCents + PAID_TOLERANCE_CENTS >= totalCents) return true;
  const payable = readPayable(order);
  return payable ? payable.payableCents === 0 : totalCents > 0 && sumOf(payments) >= totalCents;
}

/** Whether the guest has paid in the shop: that money goes back only by a refund. What was charged online, the service gives back. */
export const isPaidInShop = ({ paymentIntentId, paymentState, payments }: OrderRecord): boolean =>
  !paymentIntentId && !paymentState && sumOf((payments ?? []).filter(isRealPayment)) > 0;

/** What a line of a ticket or order was stored at; null when that is no whole number from 0. */
export function storedLineGrossCents(line: unknown): number | null {
  const cents = wholeNumberOf(fieldsOf(line).lineGrossCents);
  return cents !== null && cents >= 0 ? cents : null;
}

export function buildLoadedOrderSummary(order: OrderRecord, payable: Payable): LoadedOrderSummary {
  const { totalCents, payableCents, discountCents, vPointsRedeemedCents, roundingCents } = payable;
  let goodsCents = 0;
  for (const line of order.items ?? [])
    goodsCents +=
      storedLineGrossCents(line) ??
      Math.max(0, Math.round(amountOf(line.unitBasePriceCents) * amountOf(line.quantity)));
  const deliveryCents = atLeastZero(order.deliveryFeeCents);
  const serviceCents = atLeastZero(order.serviceFeeCents);
  const explainedCents =
    goodsCents - discountCents - vPointsRedeemedCents + deliveryCents + serviceCents + roundingCents;
  const paidCents = totalCents - payableCents;
  const dueCents = dueCentsFor(payableCents);

  const rows: SummaryRow[] = [{ key: 'goods', cents: goodsCents }];
  const addRow = (key: SummaryRow['key'], cents: number) => {
    if (cents) rows.push({ key, cents });
  };
  if (discountCents && order.couponCode)
    rows.push({ key: 'voucher', cents: -discountCents, hint: order.couponCode.slice(-4) });
  else addRow('discount', -discountCents);
  addRow('vpoints', -vPointsRedeemedCents);
  addRow('delivery', deliveryCents);
  addRow('service', serviceCents);
  addRow('rounding', roundingCents);
  addRow('other', totalCents - explainedCents);
  if (paidCents) rows.push({ key: 'total', cents: totalCents }, { key: 'paid', cents: -paidCents });
  addRow('cash_rounding', dueCents - payableCents);
  rows.push({ key: 'payable', cents: dueCents });
  return { rows, goodsCents, totalCents, paidCents, payableCents, dueCents };
}

export const isOrderClosed = (order: MaybeOrder): boolean =>
  ['CANCELLED', 'CANCELED', 'REFUNDED'].includes(upper(order?.status)) ||
  ['REFUNDED', 'PARTIALLY_REFUNDED'].includes(upper(order?.paymentState));

/** Whether the customer is paying the order by card online right now. */
export const isOnlinePaymentOpen = (order: MaybeOrder): boolean =>
  upper(order?.status) === 'DRAFT' && upper(order?.paymentMethod) === 'CARD';

/** Why an order may not be charged at the register, or null. */
export function orderSettleBlockReason(order: MaybeOrder): SettleBlockReason | null {
  if (isOrderClosed(order)) return 'order_closed';
  if (isOnlinePaymentOpen(order)) return 'online_payment_open';
  if (isOrderAlreadyPaid(order)) return 'already_paid';
  const payable = readPayable(order);
  return payable && payable.payableCents < payable.totalCents ? 'partially_paid' : null;
}

export function buildLoadedSettle(order: OrderRecord): LoadedSettle {
  const payable = readPayable(order);
  return {
    orderId: String(order.id ?? ''),
    payable,
    blockReason: orderSettleBlockReason(order),
    summary: payable && buildLoadedOrderSummary(order, payable),
    lineGrossCents: (order.items ?? []).map(storedLineGrossCents),
  };
}

/** Whether each part of an order can be priced exactly from its lines. */
export function canSplitByItems(order: MaybeOrder): boolean {
  const payable = readPayable(order);
  if (!payable) return true;
  const { totalCents, payableCents } = payable;
  if (payableCents !== totalCents || payableCents !== dueCentsFor(payableCents)) return false;
  let sum = 0;
  for (const line of order?.items ?? []) {
    const grossCents = storedLineGrossCents(line);
    const unitCents = wholeNumberOf(line.unitBasePriceCents);
    const quantity = wholeNumberOf(line.quantity);
    if (grossCents === null || unitCents === null || unitCents % 5 || quantity === null || quantity <= 0) return false;
    if (unitCents * quantity !== grossCents) return false;
    sum += grossCents;
  }
  return sum === totalCents;
}

export const settleBlockReason = (settle: LoadedSettle | null | undefined): SettleBlockReason | null =>
  settle?.blockReason ?? null;

const BLOCK_MESSAGE_KEYS: Readonly<Record<SettleBlockReason, string>> = {
  order_closed: 'loaded_order_closed',
  online_payment_open: 'loaded_order_online_payment_open',
  partially_paid: 'loaded_order_partially_paid',
  already_paid: 'loaded_order_already_paid',
};

export const settleBlockMessageKey = (reason: SettleBlockReason): string =>
  BLOCK_MESSAGE_KEYS[reason] ?? BLOCK_MESSAGE_KEYS.already_paid;

/** What to collect for a loaded order. */
export function settleTotalCents(
  settle: LoadedSettle | null | undefined,
  loadedTotalCents: number | null | undefined,
  cartTotalCents: number,
): number {
  if (settle?.payable) return dueCentsFor(settle.payable.payableCents);
  return Math.max(loadedTotalCents ?? cartTotalCents, cartTotalCents);
}

/** The rows that lie between the goods and the amount to pay. */
export const summaryAdjustmentRows = (summary: LoadedOrderSummary | null | undefined): SummaryRow[] =>
  (summary?.rows ?? []).filter(({ key, cents }) => !['goods', 'total', 'payable'].includes(key) && cents !== 0);
