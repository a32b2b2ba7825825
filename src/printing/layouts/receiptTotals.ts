import { amountOf, roundChf5 } from '../../money.ts';
import type { OrderPayment, OrderRecord } from '../../service/orders/orderRecord.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { printText } from '../printText.ts';
import { receiptDeliveryFeeCents, receiptVPointsCents } from '../receiptRules.ts';
import { customerCardReceiptRows } from './customerCardReceiptRows.ts';
import type { PrintoutBuilder } from './printoutBuilder.ts';
import { type ReceiptContent, receiptMoney } from './receiptContent.ts';
import { lineCents } from './receiptItems.ts';

/** From the goods to the amount of the order. The tip stands here although the total does not contain it. */
function printSums(paper: PrintoutBuilder, content: ReceiptContent): void {
  const { order, options } = content;
  const { couponCode } = order;
  const row = (label: string, cents: number | null | undefined, sign = '') => {
    if (cents && cents > 0) paper.columns(`${label}:`, sign + receiptMoney(content, cents));
  };
  const linesCents = (order.items ?? []).reduce((sum, line) => sum + lineCents(line), 0);
  const discount = couponCode ? `${printText('receipt_voucher')} ...${couponCode.slice(-4)}` : printText('discount');
  const pointsShownBelow = (options.vPointsRedeemed?.amountCents ?? 0) > 0;
  row(printText('subtotal'), order.totalGrossCents ?? linesCents);
  row(discount, order.discountCents, '-');
  row(printText('receipt_service_fee'), order.serviceFeeCents);
  row(printText('receipt_delivery_fee'), receiptDeliveryFeeCents(order));
  row(printText('receipt_vpoints'), receiptVPointsCents(order, pointsShownBelow), '-');
  row(printText('receipt_tip'), order.tipCents);
}

function printTotal(paper: PrintoutBuilder, content: ReceiptContent): void {
  const { totalCents, roundingCents } = content.order;
  const roundedCents = roundChf5(totalCents ?? 0);
  // The service's total is mostly rounded already; without this row the sums above would not lead to it.
  const differenceCents = (roundingCents ?? 0) + roundedCents - (totalCents ?? 0);
  if (differenceCents !== 0)
    paper.field('rounding', (differenceCents > 0 ? '+' : '') + receiptMoney(content, differenceCents));
  paper.separator('=').doubleHeight(true).bold(true);
  paper.columns('TOTAL', receiptMoney(content, roundedCents));
  paper.bold(false).doubleHeight(false).separator('=');
}

/** The tax in the lines by rate, highest first. */
function taxByRate({ items }: OrderRecord): [rate: number, cents: number][] {
  const sums = new Map<number, number>();
  for (const { marginSchemeApplied, taxRatePercent, lineTaxCents } of items ?? []) {
    const rate = amountOf(taxRatePercent);
    if (!marginSchemeApplied && rate > 0) sums.set(rate, (sums.get(rate) ?? 0) + amountOf(lineTaxCents));
  }
  return [...sums].sort(([a], [b]) => b - a);
}

function printTaxes(paper: PrintoutBuilder, content: ReceiptContent): void {
  const { order, settings } = content;
  const included = printText('receipt_vat_incl');
  const rates = taxByRate(order);
  const onMargin = (order.items ?? []).some(({ marginSchemeApplied }) => marginSchemeApplied);
  for (const [rate, cents] of rates) paper.columns(`${included} ${rate.toFixed(1)}%:`, receiptMoney(content, cents));
  if (rates.length === 0 && order.totalTaxCents && !onMargin)
    paper.columns(`${included}:`, receiptMoney(content, order.totalTaxCents));
  if (onMargin) paper.line(printText('receipt_margin_note'));

  const { taxExempt, taxExemptNote } = useFeaturesStore.getState().features;
  if (taxExempt) {
    if (taxExemptNote) paper.line(taxExemptNote);
    return;
  }
  // Many keep the number in its official form, with "MWST", "TVA" or "IVA" at its end.
  const vatNumber = settings.vatNumber?.replace(/\s*(MWST|TVA|IVA)\s*$/i, '');
  if (vatNumber) paper.line(`${printText('receipt_vat_number')}: ${vatNumber} MWST`);
  if (settings.taxInformation) paper.line(settings.taxInformation);
}

function printPayment(paper: PrintoutBuilder, content: ReceiptContent, payment: OrderPayment): void {
  const { paymentType, amountCents, tipCents, givenCents } = payment;
  const detail = (key: string, cents: number) => paper.columns(`  ${printText(key)}:`, receiptMoney(content, cents));
  paper.columns(paymentType?.name || printText('receipt_payment'), receiptMoney(content, amountCents ?? 0));
  if (tipCents && tipCents > 0) detail('receipt_tip', tipCents);
  // What the guest really got back: the tip stayed here, and there are no coins below 5 Rappen.
  const changeCents = roundChf5((givenCents ?? 0) - (amountCents ?? 0) - (tipCents ?? 0));
  if (!givenCents || changeCents <= 0) return;
  detail('receipt_given', givenCents);
  detail('receipt_change', changeCents);
}

function printBalances(paper: PrintoutBuilder, content: ReceiptContent): void {
  const { order, options } = content;
  const { vPointsRedeemed: points, voucherRemainingCents: restCents } = options;
  if (points && points.amountCents > 0) {
    paper.field('receipt_vpoints', `-${receiptMoney(content, points.amountCents)}`);
    paper.line(`  ${printText('vpoints_new_balance', { n: points.newBalance })}`);
  }
  const voucherUsed = order.couponCode && (order.discountCents ?? 0) > 0;
  if (voucherUsed && typeof restCents === 'number' && restCents >= 0)
    paper.field('receipt_voucher_remaining', receiptMoney(content, restCents));
  const labels = { topup: printText('receipt_card_topup'), balance: printText('receipt_card_balance') };
  for (const row of customerCardReceiptRows(options.customerCardLines, labels, (cents) => receiptMoney(content, cents)))
    if (row.kind === 'columns') paper.columns(row.left, row.right);
    else paper.line(row.text);
}

/** Everything below the sold lines that is about money. */
export function printTotals(paper: PrintoutBuilder, content: ReceiptContent): void {
  paper.separator();
  printSums(paper, content);
  printTotal(paper, content);
  printTaxes(paper, content);
  for (const payment of content.order.payments ?? []) printPayment(paper, content, payment);
  printBalances(paper, content);
}
