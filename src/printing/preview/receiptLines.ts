import type { Translate } from '../../i18n/languageStore.ts';
import { formatDateAndTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { type OrderLine, type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { discountInBrackets } from '../../service/orders/priceNotes.ts';
import { paidWithName } from '../../shop/paymentType.ts';
import { warrantyLineFor } from '../../shop/products/declarations.ts';
import { underHeadings } from '../layouts/courses.ts';
import { fulfilmentText, saysFulfilment } from '../layouts/fulfilmentText.ts';
import { navigationLink } from '../layouts/printedLinks.ts';
import { receiptMoney } from '../layouts/receiptContent.ts';
import { linesOf } from '../layouts/receiptHead.ts';
import { amountAndName } from '../layouts/receiptItems.ts';
import {
  type AmountRow,
  besideTotalRows,
  companyLines,
  linePrice,
  paymentDetails,
  paymentStateText,
  receiptTotalCents,
  sumRows,
  taxNotes,
  taxRows,
} from '../layouts/receiptRows.ts';
import { formatReadyTime, isReceiptPaid, onlineOrderReadyAt } from '../receiptRules.ts';
import type { ReceiptSettings } from '../receiptSettings.ts';

/** One line of a receipt on the screen. */
export type ReceiptLine =
  | { kind: 'logo'; url: string }
  | { kind: 'blank' }
  | ({ kind: 'text'; text: string } & TextLook)
  | { kind: 'columns'; left: string; right: string; bold?: boolean; size?: 'double' }
  | { kind: 'separator'; char: '-' | '=' }
  | { kind: 'qr'; data: string }
  | { kind: 'barcode'; data: string };

interface TextLook {
  bold?: boolean;
  center?: boolean;
  /** "double" is tall, "big" wide too. */
  size?: 'double' | 'big';
}

export interface ReceiptPreviewOptions {
  restaurantName: string;
  /** Lines separated by line breaks. */
  restaurantAddress: string;
  restaurantPhone: string;
  receiptSettings: ReceiptSettings | null;
  t: Translate;
}

interface Receipt extends ReceiptPreviewOptions {
  order: OrderRecord;
  settings: ReceiptSettings;
}

const blank: ReceiptLine = { kind: 'blank' };
const text = (content: string, look: TextLook = {}): ReceiptLine => ({ kind: 'text', text: content, ...look });
const centered = (content: string): ReceiptLine => text(content, { center: true });
const heading = (content: string): ReceiptLine => text(content, { bold: true, center: true });
const row = (label: string, value: string, bold = false): ReceiptLine => ({
  kind: 'columns',
  left: `${label}:`,
  right: value,
  ...(bold && { bold }),
});
const separator = (char: '-' | '=' = '-'): ReceiptLine => ({ kind: 'separator', char });

function letterhead({ restaurantName, restaurantAddress, restaurantPhone, settings }: Receipt): ReceiptLine[] {
  const { logoUrl, locationAddress, locationPhone, bonHeader } = settings;
  const address = linesOf(restaurantAddress || locationAddress || '')
    .map((line) => line.trim())
    .filter(Boolean);
  const phone = restaurantPhone || locationPhone;
  return [
    ...(logoUrl ? [{ kind: 'logo', url: logoUrl } as const, blank] : []),
    heading(restaurantName),
    ...address.map(centered),
    ...(phone ? [centered(phone)] : []),
    ...(bonHeader ? [blank, ...linesOf(bonHeader).map(centered)] : []),
    separator(),
  ];
}

function orderHead({ order, t }: Receipt): ReceiptLine[] {
  const { referenceNumber, orderNumber, tableNumber, customerName, businessCustomer, fulfillmentType: type } = order;
  const time = new Date(order.ticketPaidAt || order.ticketSavedAt || order.createdAt || '');
  const readyAt = onlineOrderReadyAt(order);
  const readyKey = type === 'DELIVERY' ? 'receipt_deliver_by' : 'receipt_ready_by';
  return [
    text(`${t('receipt_order')} ${orderDisplayNumber(order)}`, { bold: true }),
    ...(referenceNumber && orderNumber && referenceNumber !== orderNumber ? [text(orderNumber)] : []),
    ...(tableNumber && tableNumber !== '-' ? [row(t('table'), tableNumber)] : []),
    row(t('receipt_date'), formatDateAndTime(time, PAPER_LOCALE)),
    ...(customerName ? [row(t('customer'), customerName)] : []),
    ...(businessCustomer ? companyLines(businessCustomer, t) : []).map((line) => text(line)),
    ...(saysFulfilment(type) ? [row(t('receipt_type'), fulfilmentText(type, t))] : []),
    ...(readyAt ? [row(t(readyKey), formatReadyTime(readyAt), true)] : []),
    row(t('receipt_payment'), paymentStateText(order, t), !isReceiptPaid(order)),
  ];
}

function delivery({ order, t }: Receipt): ReceiptLine[] {
  const { fulfillmentType, deliveryAddress, customerPhone, note } = order;
  if (fulfillmentType !== 'DELIVERY' || !deliveryAddress) return [];
  return [
    row(t('receipt_address'), deliveryAddress),
    ...(customerPhone ? [row(t('receipt_phone'), customerPhone)] : []),
    ...(note ? [text(`${t('receipt_delivery_note')}: ${note}`)] : []),
    separator(),
    heading(t('receipt_navigation')),
    { kind: 'qr', data: navigationLink(deliveryAddress) },
    blank,
  ];
}

function paymentBanner({ order, t }: Receipt): ReceiptLine[] {
  if (isReceiptPaid(order)) return [separator()];
  const banner: ReceiptLine =
    order.paymentMethod === 'invoice'
      ? heading(t('receipt_invoice_note'))
      : text(`*** ${t('receipt_not_paid_banner')} ***`, { bold: true, center: true, size: 'big' });
  return [separator('='), banner, separator('=')];
}

function itemLines(receipt: Receipt, line: OrderLine): ReceiptLine[] {
  const { optionsText, note, serialNumber } = line;
  const warranty = warrantyLineFor(line, receipt.t);
  const tall = (content: string) => text(content, { size: 'double' });
  return [
    { kind: 'columns', left: amountAndName(line), right: linePrice(receipt, line), size: 'double' },
    ...(optionsText ? discountInBrackets(optionsText).split(', ') : []).map((part) => tall(`  ${part}`)),
    ...(note ? [tall(`  > ${note}`)] : []),
    ...(serialNumber ? [text(`  SN: ${serialNumber}`)] : []),
    ...(warranty ? [text(`  ${warranty}`)] : []),
  ];
}

const items = (receipt: Receipt): ReceiptLine[] =>
  underHeadings(receipt.order.items ?? [], receipt.t).flatMap(([title, lines]) => [
    ...(title ? [blank, heading(title)] : []),
    ...lines.flatMap((line) => itemLines(receipt, line)),
  ]);

function totals(receipt: Receipt): ReceiptLine[] {
  const { order, settings, t } = receipt;
  const money = (cents: number) => receiptMoney(receipt, cents);
  const amounts = (rows: AmountRow[], indent = '') =>
    rows.map(({ label, cents, sign = '' }) => row(indent + label, sign + money(cents)));
  const payments = (order.payments ?? []).flatMap((payment): ReceiptLine[] => [
    {
      kind: 'columns',
      left: payment.paymentType?.name ? paidWithName(payment.paymentType.name, t) : t('receipt_payment'),
      right: money(payment.amountCents ?? 0),
    },
    ...amounts(paymentDetails(payment, t), '  '),
  ]);
  return [
    separator(),
    ...amounts(sumRows(order, t)),
    separator('='),
    { kind: 'columns', left: 'TOTAL', right: money(receiptTotalCents(order)), bold: true, size: 'double' },
    separator('='),
    ...amounts(taxRows(order, t)),
    ...taxNotes(order.items, settings, t).map((note) => text(note)),
    ...amounts(besideTotalRows(order, t)),
    ...payments,
  ];
}

function foot({ order, settings, t }: Receipt): ReceiptLine[] {
  const { staffName, ticketNumber, orderNumber } = order;
  const number = ticketNumber || orderNumber;
  return [
    blank,
    ...(staffName ? [centered(`${t('receipt_served_by')} ${staffName}`)] : []),
    ...(settings.bonFooter ? linesOf(settings.bonFooter) : [t('receipt_thank_you')]).map(centered),
    ...(number ? [blank, { kind: 'barcode', data: number } as const] : []),
  ];
}

/** The customer receipt of an order as it is known now, for the screen. */
export function buildReceiptLines(order: OrderRecord, options: ReceiptPreviewOptions): ReceiptLine[] {
  const receipt: Receipt = { ...options, order, settings: options.receiptSettings ?? {} };
  return [letterhead, orderHead, delivery, paymentBanner, items, totals, foot].flatMap((part) => part(receipt));
}
