/*
 * Writes the upper part of the customer receipt, from the logo down to the notice that an order is
 * still unpaid. printLetterhead comes first and ends left aligned; printOrderHead then runs the
 * smaller print functions in paper order. They share nothing but the builder, whose alignment and
 * bold state carry over from one to the next, so a function that changes either sets it back
 * before it returns. Parts with no data are skipped, which is why the checks sit in the functions
 * and not in the caller.
 */
import { formatDateAndTime, formatPrintDate, formatPrintTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { isScheduledOrder } from '../../service/orders/scheduledOrder.ts';
import { getBusinessMode } from '../../shop/businessMode.ts';
import { PRINT_COLUMNS } from '../escposBuilder.ts';
import { printText } from '../printText.ts';
import { formatReadyTime, isReceiptPaid, onlineOrderReadyAt, orderNumberOnCustomerReceipt } from '../receiptRules.ts';
import { printCustomerLines, printDeliveryBlock, type ReceiptCustomer } from './customerBlock.ts';
import { fulfilmentText, saysFulfilment } from './fulfilmentText.ts';
import type { PrintoutBuilder } from './printoutBuilder.ts';
import { type ReceiptContent, receiptMoney } from './receiptContent.ts';
import { companyLines, paymentStateText } from './receiptRows.ts';

/**
 * Magnification of a pager number in width and height. It also enters the gap calculation, since
 * each enlarged character takes up this many columns.
 */
const PAGER_SIZE = 4;

/**
 * The pair \r\n has to come first in the pattern, or it would count as two breaks: "a\r\nb" gives
 * two lines, not three. An empty text gives one empty line, so callers check for that before or
 * after splitting.
 */
export const linesOf = (text: string): string[] => text.split(/\r\n|\r|\n/);

/** The business: logo, name, address, phone and the location's own lines. */
export function printLetterhead(
  paper: PrintoutBuilder,
  { businessName, logo, settings, ...given }: ReceiptContent,
): void {
  paper.align('center');
  if (logo) paper.rasterImage(logo.width, logo.height, logo.data).feed();
  paper.boldLine(businessName);
  // Address lines are trimmed and blank ones dropped, while the lines of bonHeader below keep
  // their blanks and empty lines, as they may be laid out by hand.
  for (const line of linesOf(given.address || settings.locationAddress || '')) if (line.trim()) paper.line(line.trim());
  const phone = given.phone || settings.locationPhone;
  if (phone) paper.line(phone);
  if (settings.bonHeader) {
    paper.feed();
    for (const line of linesOf(settings.bonHeader)) paper.line(line);
  }
  paper.separator().align('left');
}

function printOrderNumber(paper: PrintoutBuilder, order: OrderRecord): void {
  const no = orderDisplayNumber(order);
  if (no && orderNumberOnCustomerReceipt(getBusinessMode())) {
    const label = printText('receipt_order');
    paper.special({ k: 'bar', label, no }, () => paper.boldLine(`${label} ${no}`));
  }
  // The order number gets a line of its own only when a different reference number exists as well;
  // equal numbers would print the same thing twice.
  const { referenceNumber, orderNumber } = order;
  if (referenceNumber && orderNumber && referenceNumber !== orderNumber) paper.line(orderNumber);
}

function printRefundBanner(paper: PrintoutBuilder, content: ReceiptContent): void {
  const status = content.order.status?.toUpperCase();
  const refundedCents = content.order.refundedCents ?? 0;
  // Either sign is enough: a refund status, or refunded money under some other status. The full
  // wording needs the status REFUNDED, so 500 refunded cents on an order with another status print
  // the partial banner and the amount.
  if (status !== 'REFUNDED' && status !== 'PARTIALLY_REFUNDED' && refundedCents <= 0) return;
  const refunded = printText(status === 'REFUNDED' ? 'receipt_refunded_full' : 'receipt_refunded_partial');
  paper.align('center').boldLine(`*** ${refunded} ***`, 'tall');
  if (refundedCents > 0) paper.line(`${printText('receipt_refunded_amount')}: ${receiptMoney(content, refundedCents)}`);
  paper.align('left');
}

function printTable(paper: PrintoutBuilder, { tableNumber }: OrderRecord): void {
  // A lone "-" stands for no table, like an empty value.
  if (!tableNumber || tableNumber === '-') return;
  // "P" followed by digits only, such as "P12", is printed large under the buzzer label; "P12a" or
  // "Patio" stays an ordinary table field.
  if (!/^P\d+$/.test(tableNumber)) {
    paper.field('table', tableNumber);
    return;
  }
  const label = printText('receipt_buzzer');
  // Blanks that push the large number to the right edge. For "P12" and a label of 7 letters, 7 + 1
  // for the colon + 4 * 3 columns are taken, which leaves PRINT_COLUMNS - 20. The lower bound of 1
  // below keeps label and number apart and spares repeat() a negative count, on which it throws.
  const gap = PRINT_COLUMNS - label.length - 1 - PAGER_SIZE * tableNumber.length;
  paper.special({ k: 'frame', label, value: tableNumber }, () =>
    paper
      .bold(true)
      .text(`${label}:${' '.repeat(Math.max(1, gap))}`)
      .size(PAGER_SIZE, PAGER_SIZE)
      .text(tableNumber)
      .size(1, 1)
      .line()
      .bold(false),
  );
}

const receiptCustomerOf = (order: OrderRecord): ReceiptCustomer => ({
  name: order.customerName,
  phone: order.customerPhone,
  address: order.deliveryAddress,
  note: order.note,
});

function printCustomer(paper: PrintoutBuilder, { order, options }: ReceiptContent): void {
  printCustomerLines(paper, order.fulfillmentType, receiptCustomerOf(order));
  // The name from the options counts only when the order has no business customer at all; the two
  // are not merged.
  const company = order.businessCustomer ?? { companyName: options.businessCustomerName };
  for (const line of companyLines(company, printText)) paper.line(line);
}

const PREORDER_KEYS = new Map([
  ['DINE_IN', 'receipt_preorder_dine_in'],
  ['DELIVERY', 'receipt_preorder_delivery'],
]);

function printFulfilment(paper: PrintoutBuilder, order: OrderRecord): void {
  const { fulfillmentType: type, scheduledFor } = order;
  if (saysFulfilment(type)) paper.field('receipt_type', fulfilmentText(type));
  if (isScheduledOrder(order) && scheduledFor) {
    const time = new Date(scheduledFor);
    const day = formatPrintDate(time, PAPER_LOCALE);
    paper.boldLine(`** ${printText('receipt_preorder')} **`, 'tall');
    // Any type without an entry in PREORDER_KEYS, a missing one included, is worded as a pickup.
    // The time of day is added in food mode only.
    paper.field(
      PREORDER_KEYS.get(type ?? '') ?? 'receipt_preorder_pickup',
      getBusinessMode() === 'food' ? `${day} ${formatPrintTime(time, PAPER_LOCALE)}` : day,
    );
  }
  const readyAt = onlineOrderReadyAt(order);
  if (readyAt)
    paper
      .bold(true)
      .field(type === 'DELIVERY' ? 'receipt_deliver_by' : 'receipt_ready_by', formatReadyTime(readyAt))
      .bold(false);
}

function printPaymentState(paper: PrintoutBuilder, order: OrderRecord): void {
  const isPaid = isReceiptPaid(order);
  if (!isPaid) paper.bold(true);
  paper.field('receipt_payment', paymentStateText(order, printText));
  if (!isPaid) paper.bold(false);
}

/**
 * A paid order gets a plain separator. On an unpaid one the invoice note replaces the "not paid"
 * banner, because payment by invoice is expected later.
 */
function printPaymentBanner(paper: PrintoutBuilder, { order, options }: ReceiptContent): void {
  if (isReceiptPaid(order)) {
    paper.separator();
    return;
  }
  paper.separator('=').align('center');
  if (order.paymentMethod === 'invoice') {
    paper.boldLine(printText('receipt_invoice_note'));
    if (options.invoiceNumber) paper.boldLine(`${printText('receipt_invoice_number')}: ${options.invoiceNumber}`);
  } else paper.boldLine(`*** ${printText('receipt_not_paid_banner')} ***`, 'large');
  paper.align('left').separator('=');
}

/** Everything between the business and the sold lines: whose order it is, and whether it is paid. */
export function printOrderHead(paper: PrintoutBuilder, content: ReceiptContent): void {
  const { order, options, printedAt } = content;
  printOrderNumber(paper, order);
  printRefundBanner(paper, content);
  printTable(paper, order);
  paper.field('receipt_date', formatDateAndTime(printedAt, PAPER_LOCALE));
  // Stands in addition to the print time above, so a reprint shows both moments.
  if (options.soldAt) paper.field('receipt_reprint_sold', formatDateAndTime(new Date(options.soldAt), PAPER_LOCALE));
  printCustomer(paper, content);
  printFulfilment(paper, order);
  printPaymentState(paper, order);
  printDeliveryBlock(paper, order.fulfillmentType, receiptCustomerOf(order), order.id);
  printPaymentBanner(paper, content);
}
