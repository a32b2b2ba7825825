/*
 * Prints the sold lines of an order, grouped under their headings. printItems takes the groups
 * from underHeadings and passes each line to printItem, which writes name and price first and then
 * whatever else the line carries. An order without items prints nothing.
 */
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { allergenLineFor, warrantyLineFor } from '../../shop/products/declarations.ts';
import { printText } from '../printText.ts';
import { underHeadings } from './courses.ts';
import { printOptionLines } from './optionLines.ts';
import type { PrintoutBuilder } from './printoutBuilder.ts';
import type { ReceiptContent } from './receiptContent.ts';
import { linePrice } from './receiptRows.ts';

/** "2x Brezel", "0.345 kg Gruyère". */
export function amountAndName({ quantity = 1, measuredQty, unit, productName }: OrderLine): string {
  // A measured amount wins over the count when it is above zero: 0.345 with unit "kg" gives "0.345
  // kg", while 0 or a missing value falls back to the quantity, and to "1x" when that is
  // undefined.
  const amount = measuredQty && measuredQty > 0 ? `${measuredQty} ${unit ?? ''}` : `${quantity}x`;
  return `${amount} ${productName ?? ''}`;
}

function printItem(paper: PrintoutBuilder, content: ReceiptContent, line: OrderLine): void {
  const { refundedQuantity, note, serialNumber } = line;
  const name = amountAndName(line);
  const price = linePrice(content, line);

  // Double height lasts from the name through refund, options, note and allergens. It has to end
  // before the serial number and the warranty, which print in normal height.
  paper.doubleHeight(true);
  paper.special({ k: 'item', name, price }, () => paper.columns(name, price));
  if (refundedQuantity && refundedQuantity > 0)
    paper.line(`   <- ${refundedQuantity}x ${printText('receipt_item_refunded')}`);
  printOptionLines(paper, line, false, printText('receipt_option_extras') || 'Extras');
  if (note) paper.note(`> ${note}`);
  const allergens = allergenLineFor(line, content.order, printText);
  if (allergens) paper.note(allergens);
  paper.doubleHeight(false);
  if (serialNumber) paper.line(`  SN: ${serialNumber}`);
  const warranty = warrantyLineFor(line, printText);
  if (warranty) paper.line(`  ${warranty}`);
}

/** The sold lines, course by course; those without one come last. */
export function printItems(paper: PrintoutBuilder, content: ReceiptContent): void {
  for (const [heading, lines] of underHeadings(content.order.items ?? [], printText)) {
    // The group without a heading prints straight on, with no blank line before it. Alignment goes
    // back to left because the item columns follow.
    if (heading) paper.feed().align('center').boldLine(heading).align('left');
    for (const line of lines) printItem(paper, content, line);
  }
}
