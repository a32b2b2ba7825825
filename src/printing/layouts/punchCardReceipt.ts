/*
 * Prints a prepaid card with its code in letters and as a QR code, then gives the archive a copy.
 * `buildPunchCardReceipt` only makes bytes from what it is given, and `printPunchCardReceipt` adds
 * the time of the service and does the sending.
 */
import { formatDateAndTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import type { PrinterConfig } from '../printerStore.ts';
import { archiveReceipt } from '../receiptArchive.ts';
import { printRaw } from '../transports/printRaw.ts';
import { PrintoutBuilder } from './printoutBuilder.ts';

/** A prepaid card as its buyer takes it along. */
export interface PrintedPunchCard {
  code: string;
  label: string;
  /**
   * Goes to the archive only; the paper shows `unitsLabel`, so the caller has to keep the two in
   * step.
   */
  totalUses: number;
  customerName: string | null;
}

export interface PunchCardTexts {
  businessName: string;
  title: string;
  unitsLabel: string;
  /** What the guest does with it. */
  redeemHint: string;
  staffName?: string | null;
}

export function buildPunchCardReceipt(card: PrintedPunchCard, texts: PunchCardTexts, printedAt: Date): Uint8Array {
  const { code, label, customerName } = card;
  const paper = new PrintoutBuilder().init().align('center').boldLine(texts.businessName);
  paper.line(formatDateAndTime(printedAt, PAPER_LOCALE));
  paper.separator('=').headline(texts.title).separator('=').feed();
  paper.boldLine(label, 'tall').line(texts.unitsLabel);
  if (customerName) paper.line(customerName);
  // `headline` picks the size by length: up to half the columns print large, a longer code only
  // tall, so that it has more room in its line.
  paper.feed().headline(code).feed().qrCode(code).feed();
  paper.separator().align('left').line(texts.redeemHint).separator();
  return paper.feed(3).cut().toBuffer();
}

/** Prints a punch card and has the service keep a copy. Rejects with the printer's failure. */
export async function printPunchCardReceipt(
  printer: PrinterConfig,
  card: PrintedPunchCard,
  texts: PunchCardTexts,
): Promise<void> {
  // A rejection leaves the function here, before anything is archived.
  await printRaw(printer, buildPunchCardReceipt(card, texts, new Date(serviceNow())));
  const { code, label, totalUses, customerName } = card;
  const { businessName, staffName } = texts;
  void archiveReceipt({
    receiptType: 'BON',
    receiptNumber: `PUNCHCARD-${code}`,
    content: { kind: 'PUNCH_CARD', code, label, totalUses, customerName, businessName },
    staffName: staffName || 'POS',
  });
}
