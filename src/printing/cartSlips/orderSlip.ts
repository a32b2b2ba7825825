import type { CartLine } from '../../cart/lines/cartLine.ts';
import { calculateItemPrice } from '../../cart/lines/linePrices.ts';
import { formatDateAndTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { formatChf } from '../../money.ts';
import { discountInBrackets } from '../../service/orders/priceNotes.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { isDelivered, printCustomerLines, printDeliveryBlock, type ReceiptCustomer } from '../layouts/customerBlock.ts';
import { PrintoutBuilder } from '../layouts/printoutBuilder.ts';
import type { PrinterConfig } from '../printerStore.ts';
import { printText } from '../printText.ts';
import { printRaw } from '../transports/printRaw.ts';
import { cartLineName } from './cartLineName.ts';

/** What was ordered so far, for whoever serves or packs it. */
export interface OrderSlip {
  businessName: string;
  locationAddress: string;
  staffName: string;
  tableNumber: string | null;
  customer: ReceiptCustomer;
  fulfillmentType: string;
  /** Of a loaded ticket or order. */
  orderId: string | null;
  note: string | null;
  items: CartLine[];
  /** Without the discount on the whole cart. */
  subtotalCents: number;
}

/** Leaves room for the price. */
const NAME_LENGTH = 30;

const namesOf = (choices: { name?: string | null }[]): string => choices.map(({ name }) => name).join(', ');

function printLine(paper: PrintoutBuilder, line: CartLine): void {
  const { variant, addons, selectedOptions, optionsText, note, course } = line;
  const name = cartLineName(line) + (variant ? ` (${variant.name})` : '');
  const lostVariant = name.length > NAME_LENGTH && variant ? [variant.name] : [];
  // A loaded line knows its options as text alone.
  const options = [...lostVariant, ...selectedOptions.map(({ optionName }) => optionName)].join(', ') || optionsText;
  paper.doubleHeight(true).columns(name.slice(0, NAME_LENGTH).trimEnd(), formatChf(calculateItemPrice(line)));
  if (addons.length > 0) paper.line(`  + ${namesOf(addons)}`);
  if (options) paper.line(`  ${discountInBrackets(options)}`);
  if (note) paper.line(`  > ${note}`);
  paper.doubleHeight(false);
  if (course) paper.line(`  ${printText('receipt_course')} ${course}`);
}

export function buildOrderSlip(slip: OrderSlip, printedAt: Date): Uint8Array {
  const { businessName, locationAddress, staffName, tableNumber, customer, fulfillmentType } = slip;
  const paper = new PrintoutBuilder().init().align('center').boldLine(businessName, 'large');
  if (locationAddress) paper.boldLine(locationAddress);
  paper.feed().boldLine(`** ${printText('ticket_slip_title')} **`, 'tall');
  paper.boldLine(printText('ticket_slip_no_tax_receipt')).separator().align('left');
  paper.field('receipt_date', formatDateAndTime(printedAt, PAPER_LOCALE));
  if (staffName) paper.field('ticket_slip_staff', staffName);
  if (tableNumber) paper.field('table', tableNumber);
  printCustomerLines(paper, fulfillmentType, customer);

  paper.separator();
  for (const line of slip.items) printLine(paper, line);
  paper.separator().bold(true).field('ticket_slip_subtotal', formatChf(slip.subtotalCents)).bold(false);
  if (slip.note) paper.feed().line(`${printText('note')}: ${slip.note}`);
  if (isDelivered(fulfillmentType, customer)) {
    paper.feed();
    printDeliveryBlock(paper, fulfillmentType, customer, slip.orderId);
  }
  paper.feed().align('center');
  paper.line(printText('ticket_slip_not_receipt')).line(printText('ticket_slip_receipt_on_payment'));
  return paper.feed(3).cut().toBuffer();
}

/** Rejects with the printer's failure. */
export const printBestellticket = (printer: PrinterConfig, slip: OrderSlip): Promise<void> =>
  printRaw(printer, buildOrderSlip(slip, new Date(serviceNow())));
