import { amountOf, roundChf5 } from '../../money.ts';
import { textOf } from '../../platform/outsideData.ts';
import type { OrderBusinessCustomer, OrderLine, OrderPayment, OrderRecord } from '../../service/orders/orderRecord.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { isReceiptPaid, receiptDeliveryFeeCents, receiptVPointsCents } from '../receiptRules.ts';
import type { ReceiptSettings } from '../receiptSettings.ts';
import { type ReceiptContent, receiptMoney } from './receiptContent.ts';

/*
 * What a receipt says about an order, in words and amounts: the same on paper and on the screen.
 */

type Texts = (key: string) => string;

export interface AmountRow {
  label: string;
  cents: number;
  /** Stands before the currency. */
  sign?: '-' | '+';
}

export function companyLines(company: OrderBusinessCustomer, text: Texts): string[] {
  const town = [company.postalCode, company.city].filter(Boolean).join(' ');
  return [
    company.companyName && `${text('company')}: ${company.companyName}`,
    company.vatId && `${text('vat_id_short')}: ${company.vatId}`,
    company.contactName && `${text('contact')}: ${company.contactName}`,
    (company.street || company.city) && [company.street, town].filter(Boolean).join(', '),
  ].filter((line) => !!line) as string[];
}

export function paymentStateText(order: OrderRecord, text: Texts): string {
  const { couponCode, discountCents, paymentMethod } = order;
  if (isReceiptPaid(order))
    return text(couponCode && (discountCents ?? 0) > 0 ? 'receipt_paid_voucher' : 'receipt_paid');
  const atCounter = paymentMethod === 'at_store' || paymentMethod === 'COME_AND_PAY';
  return text('receipt_not_paid') + (atCounter ? ' (Vori&Dir)' : '');
}

/** What a line costs, before any discount on the whole order. */
const lineCents = ({ lineGrossCents, lineSubtotalCents, lineTaxCents }: OrderLine): number =>
  lineGrossCents || (lineSubtotalCents ?? 0) + (lineTaxCents ?? 0);

/** What the goods come to, with what is taken off and charged beside them. */
function goodsRows(order: OrderRecord, text: Texts, bookedPointsCents?: number): AmountRow[] {
  const { couponCode, totalGrossCents } = order;
  const linesCents = (order.items ?? []).reduce((sum, line) => sum + lineCents(line), 0);
  const discount = couponCode ? `${text('receipt_voucher')} …${couponCode.slice(-4)}` : text('discount');
  const rows: AmountRow[] = [
    { label: text('subtotal'), cents: totalGrossCents ?? linesCents },
    { label: discount, cents: order.discountCents ?? 0, sign: '-' },
    { label: text('receipt_service_fee'), cents: order.serviceFeeCents ?? 0 },
    { label: text('receipt_delivery_fee'), cents: receiptDeliveryFeeCents(order) },
    { label: text('receipt_vpoints'), cents: receiptVPointsCents(order, bookedPointsCents), sign: '-' },
  ];
  return rows.filter(({ cents }) => cents > 0);
}

/** The tip that no payment tells, and whether the goods lead to the total only with it: on an invoice it stands beside. */
function untoldTip(order: OrderRecord, text: Texts, goods: AmountRow[]): { rows: AmountRow[]; isInTotal: boolean } {
  const cents = (order.payments ?? []).reduce((rest, { tipCents }) => rest - (tipCents ?? 0), order.tipCents ?? 0);
  const goodsCents = goods.reduce((sum, row) => sum + (row.sign === '-' ? -row.cents : row.cents), 0);
  const missingCents = (order.totalCents ?? 0) - (order.roundingCents ?? 0) - goodsCents;
  return { rows: cents > 0 ? [{ label: text('receipt_tip'), cents }] : [], isInTotal: missingCents > cents / 2 };
}

/** How the total comes about. */
export function sumRows(order: OrderRecord, text: Texts, bookedPointsCents?: number): AmountRow[] {
  const goods = goodsRows(order, text, bookedPointsCents);
  const tip = untoldTip(order, text, goods);
  const shown = [...goods, ...(tip.isInTotal ? tip.rows : [])];
  // The service's total is mostly rounded already; without this row the sums above would not lead to it.
  const roundedOffCents = (order.roundingCents ?? 0) + receiptTotalCents(order) - (order.totalCents ?? 0);
  if (roundedOffCents !== 0)
    shown.push({ label: text('rounding'), cents: roundedOffCents, ...(roundedOffCents > 0 && { sign: '+' }) });
  return shown;
}

/** What is to be paid beside the total, and no payment tells. */
export function besideTotalRows(order: OrderRecord, text: Texts, bookedPointsCents?: number): AmountRow[] {
  const tip = untoldTip(order, text, goodsRows(order, text, bookedPointsCents));
  return tip.isInTotal ? [] : tip.rows;
}

export const receiptTotalCents = ({ totalCents }: OrderRecord): number => roundChf5(totalCents ?? 0);

type TaxedLine = Pick<OrderLine, 'taxRatePercent' | 'marginSchemeApplied' | 'lineTaxCents'>;
type Lines<Line> = Line[] | null | undefined;

/** At which rate a receipt shows the line's tax; 0 for none, as where only the margin is taxed. */
const shownRate = ({ marginSchemeApplied, taxRatePercent }: TaxedLine): number =>
  marginSchemeApplied ? 0 : Math.max(0, amountOf(taxRatePercent));

/** "8.1%" */
export const rateText = (rate: number): string => `${rate.toFixed(1)}%`;

/** The tax in the lines by rate, highest first. */
export function taxByRate(items: Lines<TaxedLine>): [rate: number, cents: number][] {
  const sums = new Map<number, number>();
  for (const line of items ?? []) {
    const rate = shownRate(line);
    if (rate > 0) sums.set(rate, (sums.get(rate) ?? 0) + amountOf(line.lineTaxCents));
  }
  return [...sums].sort(([a], [b]) => b - a);
}

/** "A " for the first rate, "B " for the next: at each price, and where its tax stands. Nothing while there is only one. */
function rateMarks(items: Lines<TaxedLine>): (rate: number) => string {
  const rates = taxByRate(items).map(([rate]) => rate);
  return (rate) =>
    rates.length > 1 && rates.includes(rate) ? `${String.fromCharCode(65 + rates.indexOf(rate))} ` : '';
}

/** "CHF 4.50", or "B CHF 4.50" where the order has goods of several rates. */
export const linePrice = (receipt: Pick<ReceiptContent, 'order' | 'settings'>, line: OrderLine): string =>
  rateMarks(receipt.order.items)(shownRate(line)) + receiptMoney(receipt, lineCents(line));

/** The tax by rate; that of the whole order where no line tells any. */
export function taxRows({ items, totalTaxCents }: OrderRecord, text: Texts): AmountRow[] {
  const label = text('receipt_vat_incl');
  const taxes = taxByRate(items);
  if (taxes.length === 0 && totalTaxCents && !isOnMargin(items)) return [{ label, cents: totalTaxCents }];
  const markOf = rateMarks(items);
  return taxes.map(([rate, cents]) => ({ label: `${markOf(rate)}${label} ${rateText(rate)}`, cents }));
}

const isOnMargin = (items: Lines<TaxedLine>): boolean =>
  (items ?? []).some(({ marginSchemeApplied }) => marginSchemeApplied);

/** With the tax at its end. Many keep the number in that form, in whichever language; empty without one. */
export function fullVatNumber(vatNumber: string | null | undefined, text: Texts): string {
  const number = textOf(vatNumber).replace(/\s*(MWST|TVA|IVA)$/i, '');
  return number && `${number} ${text('vat_number_end')}`;
}

/** Under which number the business pays the tax, or why it pays none. */
export function taxNotes(items: Lines<TaxedLine>, settings: ReceiptSettings, text: Texts): string[] {
  const { taxExempt, taxExemptNote } = useFeaturesStore.getState().features;
  const notes = isOnMargin(items) ? [text('receipt_margin_note')] : [];
  if (taxExempt) return taxExemptNote ? [...notes, taxExemptNote] : notes;
  const vatNumber = fullVatNumber(settings.vatNumber, text);
  if (vatNumber) notes.push(`${text('receipt_vat_number')}: ${vatNumber}`);
  if (settings.taxInformation) notes.push(settings.taxInformation);
  return notes;
}

/** What a payment brought, then its tip and change. */
export function paymentDetails({ amountCents, tipCents, givenCents }: OrderPayment, text: Texts): AmountRow[] {
  const rows: AmountRow[] = [];
  if (tipCents && tipCents > 0) rows.push({ label: text('receipt_tip'), cents: tipCents });
  // What the guest really got back: the tip stayed here, and there are no coins below 5 Rappen.
  const changeCents = roundChf5((givenCents ?? 0) - (amountCents ?? 0) - (tipCents ?? 0));
  if (givenCents && changeCents > 0)
    rows.push(
      { label: text('receipt_given'), cents: givenCents },
      { label: text('receipt_change'), cents: changeCents },
    );
  return rows;
}
