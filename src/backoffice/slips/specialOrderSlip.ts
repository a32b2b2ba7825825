/*
 * Lays out the single slip a customer gets for an ordered or reserved article. It is written from
 * top to bottom on one builder: head, QR code, customer and description, amounts, note, date, hint
 * and barcode.
 */
import type { Translate } from '../../i18n/languageStore.ts';
import { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import { slipTime, writeAmount, writeSlipHead } from './slipParts.ts';
import { wrap, writeIndented } from './wrap.ts';

export interface SpecialOrderReceipt {
  specialNumber: string;
  restaurantName: string;
  customerName: string;
  customerPhone?: string | null;
  description: string;
  /**
   * Price and deposit are each left out when null or 0, independently of one another.
   */
  targetCents?: number | null;
  depositCents?: number | null;
  notes?: string | null;
  createdAt?: string | null;
  t: Translate;
}

/** What the customer takes along when something is ordered or reserved. */
export function buildSpecialOrderReceipt(order: SpecialOrderReceipt): PrintoutBuilder {
  const { specialNumber, customerName, customerPhone, notes, t } = order;
  const paper = new PrintoutBuilder().init();
  writeSlipHead(paper, order.restaurantName, t('so_receipt_title'), specialNumber);
  // Still centred by the slip head; the text below needs the left again.
  paper.feed().qrCode(specialNumber).feed().align('left');
  // A missing phone number drops out together with its slash.
  paper.line(`${t('repair_customer')}: ${[customerName, customerPhone].filter(Boolean).join(' / ')}`);
  paper.line(`${t('so_description')}:`);
  writeIndented(paper, order.description);
  writeAmount(paper, t('so_target_price_short'), order.targetCents);
  writeAmount(paper, t('so_deposit_label'), order.depositCents);
  if (notes) {
    paper.line(`${t('so_note')}:`);
    writeIndented(paper, notes);
  }
  paper.line(`${t('receipt_date')}: ${slipTime(order.createdAt)}`).feed();
  for (const line of wrap(t('so_receipt_hint'))) paper.line(line);
  // The same number as in the QR code, here also in plain digits and letters for reading by eye.
  paper.feed().align('center').barcode(specialNumber).line(specialNumber);
  paper.align('left').feed(3).cut();
  return paper;
}
