import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { allergenLineFor, warrantyLineFor } from '../../shop/products/declarations.ts';
import { printText } from '../printText.ts';
import { printOptionLines } from './optionLines.ts';
import type { PrintoutBuilder } from './printoutBuilder.ts';
import { type ReceiptContent, receiptMoney } from './receiptContent.ts';

/** What a line costs, before any discount on the whole order. */
export const lineCents = ({ lineGrossCents, lineSubtotalCents, lineTaxCents }: OrderLine): number =>
  lineGrossCents || (lineSubtotalCents ?? 0) + (lineTaxCents ?? 0);

function printItem(paper: PrintoutBuilder, content: ReceiptContent, line: OrderLine): void {
  const { quantity = 1, measuredQty, unit, productName, refundedQuantity, note, serialNumber } = line;
  const amount = measuredQty && measuredQty > 0 ? `${measuredQty} ${unit ?? ''}` : `${quantity}x`;
  const name = `${amount} ${productName ?? ''}`;
  const price = receiptMoney(content, lineCents(line));
  const printNote = (text: string) => paper.special({ k: 'note', text }, () => paper.line(`  ${text}`));

  paper.doubleHeight(true);
  paper.special({ k: 'item', name, price }, () => paper.columns(name, price));
  if (refundedQuantity && refundedQuantity > 0)
    paper.line(`   <- ${refundedQuantity}x ${printText('receipt_item_refunded')}`);
  printOptionLines(paper, line, false, printText('receipt_option_extras') || 'Extras');
  if (note) printNote(`> ${note}`);
  const allergens = allergenLineFor(line, content.order, printText);
  if (allergens) printNote(allergens);
  paper.doubleHeight(false);
  if (serialNumber) paper.line(`  SN: ${serialNumber}`);
  const warranty = warrantyLineFor(line, printText);
  if (warranty) paper.line(`  ${warranty}`);
}

const courseOf = ({ course }: OrderLine): number => course || 0;

/** The sold lines, course by course; those without one come last. */
export function printItems(paper: PrintoutBuilder, content: ReceiptContent): void {
  const lines = content.order.items ?? [];
  const courses = [...new Set(lines.map(courseOf))].sort((a, b) => (a || 99) - (b || 99));
  for (const course of courses) {
    if (course > 0)
      paper
        .feed()
        .align('center')
        .boldLine(`--- ${course}. ${printText('receipt_course')} ---`)
        .align('left');
    for (const line of lines) if (courseOf(line) === course) printItem(paper, content, line);
  }
}
