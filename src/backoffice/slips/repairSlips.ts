/*
 * Lays out the two papers of a repair: the one for taking it in, which is cut into a customer's
 * part and a part for the piece, and the one signed when it goes home. Both begin with the shared
 * slip head and use the same helpers for indented text and amounts. The head leaves the paper
 * centred, so codes can follow at once, and the text after them has to be set to the left.
 */
import type { Translate } from '../../i18n/languageStore.ts';
import { PRINT_COLUMNS } from '../../printing/escposBuilder.ts';
import { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import { toPrintable } from '../../printing/reportLines.ts';
import { slipTime, writeAmount, writeSlipHead } from './slipParts.ts';
import { wrap, writeIndented } from './wrap.ts';

const SIGNATURE = '_'.repeat(32);

interface RepairSlip {
  repairNumber: string;
  restaurantName: string;
  customerName: string;
  objectLabel: string;
  serialNumber?: string | null;
  defect: string;
  t: Translate;
}

export interface RepairReceipt extends RepairSlip {
  customerPhone?: string | null;
  accessories?: string | null;
  /**
   * Null and 0 both leave the estimate off the paper.
   */
  estimateCents?: number | null;
  createdAt?: string | null;
}

/** What the customer takes along, with the codes that bring the repair up again, and a copy that stays with the piece. */
export function buildRepairReceipt(repair: RepairReceipt): PrintoutBuilder {
  const { repairNumber, customerName, customerPhone, objectLabel, serialNumber, accessories, defect, t } = repair;
  const paper = new PrintoutBuilder().init();

  writeSlipHead(paper, repair.restaurantName, t('repair_receipt_title'), repairNumber);
  // The QR code and the barcode further down carry the same repair number.
  paper.feed().qrCode(repairNumber).feed().align('left');
  paper.line(`${t('repair_customer')}: ${customerName}`);
  paper.line(`${t('repair_object')}: ${objectLabel}`);
  if (serialNumber) paper.line(`${t('repair_serial')}: ${serialNumber}`);
  paper.line(`${t('repair_defect')}:`);
  writeIndented(paper, defect);
  writeAmount(paper, t('repair_estimate_short'), repair.estimateCents);
  paper.line(`${t('receipt_date')}: ${slipTime(repair.createdAt)}`).feed();
  for (const line of wrap(t('repair_receipt_hint'))) paper.line(line);
  paper.feed().align('center').barcode(repairNumber).line(repairNumber);
  // Ends the customer's part; what follows is a separate piece of paper.
  paper.align('left').feed(3).cut();

  // This part carries the phone number and the accessories, which the customer's part lacks, but
  // no codes, estimate or date.
  paper.align('center').boldLine(t('repair_receipt_shop')).boldLine(repairNumber).feed().align('left');
  // Without a phone number the name stands alone, with no slash after it.
  paper.line(`${t('repair_customer')}: ${[customerName, customerPhone].filter(Boolean).join(' / ')}`);
  paper.line(`${t('repair_object')}: ${objectLabel}`);
  if (accessories) {
    paper.line(`${t('repair_accessories')}:`);
    writeIndented(paper, accessories);
  }
  paper.line(`${t('repair_defect')}:`);
  writeIndented(paper, defect);
  paper.feed(2).line(SIGNATURE).line(t('repair_signature_customer'));
  paper.feed(3).cut();
  return paper;
}

export interface RepairCompletion extends RepairSlip {
  /**
   * What was charged, found by the caller. With null or 0 the line for the amount is missing.
   */
  amountCents?: number | null;
}

/** What the customer signs when the piece goes home. */
export function buildRepairCompletionReceipt(repair: RepairCompletion): PrintoutBuilder {
  const { repairNumber, customerName, objectLabel, serialNumber, defect, t } = repair;
  const paper = new PrintoutBuilder().init();
  writeSlipHead(paper, repair.restaurantName, t('repair_completion_title'), repairNumber);
  paper.feed().barcode(repairNumber).line(repairNumber).feed().align('left');
  paper.line(`${t('repair_customer')}: ${customerName}`);
  paper.line(`${t('repair_object')}: ${objectLabel}`);
  if (serialNumber) paper.line(`${t('repair_serial')}: ${serialNumber}`);
  // The defect noted at intake is printed again under the heading for the work.
  paper.line(`${t('repair_completion_work')}:`);
  writeIndented(paper, defect);
  writeAmount(paper, t('repair_completion_amount'), repair.amountCents);
  paper.feed();
  for (const line of wrap(t('repair_completion_confirm_line'))) paper.line(line);

  // The day is written by hand.
  const pickedUp = toPrintable(`${t('repair_completion_picked_up_at')}: `);
  // The rule fills the rest of the line but never has fewer than 8 strokes. With 48 columns, a
  // label of 16 characters would get 32. The label is made printable first, because its length has
  // to be that of the characters on paper.
  paper.feed(2).line(pickedUp + '_'.repeat(Math.max(8, PRINT_COLUMNS - pickedUp.length)));
  // Moved in by the length of the label, so the hint stands under the start of the rule.
  paper.line(`${' '.repeat(pickedUp.length)}(${t('receipt_date')})`);
  paper
    .feed(2)
    .line(SIGNATURE)
    .line(`       ${t('repair_signature_customer')}`);
  paper.feed(3).cut();
  return paper;
}
