/*
 * Builds and prints the receipt for a voided or refunded order. printStornoBeleg fills in the
 * stored settings and sends the bytes; buildStornoBeleg lays out head, numbers, amounts, reason
 * and, where needed, signatures on one shared PrintoutBuilder. Most fields of the document may be
 * missing, so the print functions choose fallbacks or leave lines out. The amount going back is
 * settled once in printAmounts and passed on to the tax calculation, so both rest on the same
 * figure.
 */
import { formatPrintDateTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { formatChf } from '../../money.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { PRINT_COLUMNS } from '../escposBuilder.ts';
import type { PrinterConfig } from '../printerStore.ts';
import { printText } from '../printText.ts';
import { validTime } from '../receiptRules.ts';
import { lastReceiptSettings, type ReceiptSettings } from '../receiptSettings.ts';
import { printRaw } from '../transports/printRaw.ts';
import { PrintoutBuilder } from './printoutBuilder.ts';
import { linesOf } from './receiptHead.ts';
import { rateText, taxNotes } from './receiptRows.ts';
import type { StornoBeleg } from './stornoRecord.ts';
import { stornoLineCents, stornoTaxes } from './stornoTaxes.ts';

/** The business as the receipt names it. */
interface Letterhead {
  businessName?: string;
  address?: string;
  phone?: string;
}

export interface StornoRequest extends Letterhead {
  /** A shop has customer and seller sign, also when it does not know the customer. */
  retailStorno?: boolean;
  /**
   * Read for the tax notes. printStornoBeleg replaces a value given here with the stored settings.
   */
  settings?: ReceiptSettings | null;
  /** What a gift card has paid of it. */
  giftCardShare?: { amount: string; code: string } | undefined;
}

/**
 * Least width of the label column, so short labels do not pull the values further left.
 */
const FIRST_LABELS_WIDTH = 11;
/**
 * Blank line for handwriting, short enough to stand behind its label; the signature line takes the
 * full paper width.
 */
const TO_FILL_IN = '_'.repeat(24);
const SIGNATURE = '_'.repeat(PRINT_COLUMNS);

const label = (key: string): string => `${printText(key)}:`;

function printHead(paper: PrintoutBuilder, { businessName, address, phone }: Letterhead): void {
  paper
    .align('center')
    .headline(`*** ${printText('storno_title')} ***`)
    .feed();
  if (businessName) paper.boldLine(businessName);
  for (const line of linesOf(address ?? '')) if (line.trim()) paper.line(line.trim());
  if (phone) paper.line(phone);
  paper.feed().align('left').separator();
}

function printNumbers(paper: PrintoutBuilder, { stornoNumber, originalOrderNumber, createdAt }: StornoBeleg): void {
  // A missing or unusable time falls back on the service's clock, so the date line is filled in
  // either case.
  const time = validTime(createdAt) ?? new Date(serviceNow());
  // Labels and values are paired by position, so both lists must keep the same order. With a
  // longest label of 14 characters, colon included, the values start after 16; with one of 8 the
  // minimum of 11 applies.
  const labels = ['storno_number', 'storno_original', 'receipt_date'].map(label);
  // Two blanks make a column of the values, also where the paper is drawn.
  const width = Math.max(FIRST_LABELS_WIDTH, ...labels.map(({ length }) => length + 2));
  const values = [stornoNumber, originalOrderNumber, formatPrintDateTime(time, PAPER_LOCALE)];
  for (const [at, text] of labels.entries()) paper.line(text.padEnd(width) + (values[at] ?? ''));
  paper.separator();
}

/** What goes back without its tax, and the tax; of the whole order where the document does not tell the rates. */
function printNetAndTax(paper: PrintoutBuilder, beleg: StornoBeleg, backCents: number): void {
  const taxes = stornoTaxes(beleg, backCents);
  // Net is what remains after subtracting the rounded taxes, not a rounded figure of its own, so
  // net and taxes add up exactly to the amount going back: 8652 + 337 + 11 = 9000.
  const netCents = taxes ? taxes.reduce((rest, [, cents]) => rest - cents, backCents) : beleg.originalNetCents;
  paper.field('net_subtotal', formatChf(netCents ?? 0));
  if (!taxes) paper.field('storno_vat', formatChf(beleg.originalTaxCents ?? 0));
  for (const [rate, cents] of taxes ?? [])
    paper.columns(`${printText('storno_vat')} ${rateText(rate)}:`, formatChf(cents));
}

function printAmounts(paper: PrintoutBuilder, beleg: StornoBeleg, settings: ReceiptSettings): void {
  const { originalTotalCents } = beleg;
  // The rest object, still called content, holds the remaining fields, from which the card and
  // cash split is read below. Without content the default {} leaves all of them undefined.
  const { items, refundCents, isFullRefund, refundMethod, ...content } = beleg.content ?? {};
  for (const line of items ?? [])
    paper.columns(`${line.quantity ?? 1}x ${line.productName || line.name || '-'}`, formatChf(stornoLineCents(line)));
  paper.separator();
  // A refund of 0 is kept as 0; only a missing one falls back to the original total.
  const backCents = refundCents ?? originalTotalCents ?? 0;
  printNetAndTax(paper, beleg, backCents);
  // Only an explicit false makes it a partial refund. A document that does not say is treated as a
  // whole one, without the line that names the original total.
  const isPart = isFullRefund === false;
  paper
    .bold(true)
    .field(isPart ? 'storno_refund_amount' : 'storno_amount', formatChf(backCents))
    .bold(false);
  const detail = (key: string, cents: number) => paper.columns(`  ${label(key)}`, formatChf(cents));
  if (isPart && originalTotalCents) detail('storno_of_original', originalTotalCents);
  for (const note of taxNotes(items, settings, printText)) paper.line(note);
  if (refundMethod) paper.field('storno_method', refundMethod);
  const { cardSplitVersion, cardRefundCents: cardCents, cashRefundCents: cashCents } = content;
  // The split is worth printing only when some cash went back: 5700 and 500 print two lines, 3000
  // and 0 print none. Both parts must be numbers, so half a split is not shown.
  if (cardSplitVersion && typeof cardCents === 'number' && typeof cashCents === 'number' && cashCents > 0) {
    detail('storno_split_card', cardCents);
    detail('storno_split_cash', cashCents);
  }
  paper.separator();
}

/** Proves who brought the goods back, and to whom. What nobody asked for is filled in by hand. */
function printSignatures(paper: PrintoutBuilder, { content, staffName }: StornoBeleg): void {
  const { firstName, lastName, address, phone, email } = content?.customer ?? {};
  // A value of blanks only counts as missing and gets the line to fill in.
  const fill = (key: string, value: string | null | undefined) => {
    if (value?.trim()) paper.line(`${label(key)} ${value.trim()}`);
    else paper.text(`${label(key)} `).line(TO_FILL_IN);
  };
  // Leaves the paper centred. The customer's signature switches back to left for the seller's
  // line, while after the seller's the privacy hint is meant to stay centred.
  const sign = (key: string) => paper.feed(2).line(SIGNATURE).align('center').line(printText(key));

  paper.separator().boldLine(printText('storno_customer_block'));
  // Missing or blank parts drop out before joining: " Ada " with an empty last name gives "Ada".
  // With neither name the result is empty and fill prints the blank line.
  fill(
    'storno_name',
    [firstName, lastName]
      .map((name) => name?.trim())
      .filter(Boolean)
      .join(' '),
  );
  fill('storno_customer_address', address);
  fill('receipt_phone', phone);
  fill('storno_customer_email', email);
  sign('storno_signature_customer').align('left').separator();
  // The seller named in the content comes before the staff member of the document; the label
  // prints even when both are missing.
  paper.line(`${label('storno_seller')} ${content?.sellerName || staffName || ''}`);
  sign('storno_signature_seller').line(printText('storno_privacy_hint')).feed();
}

/** The receipt of a voided or refunded order as a finished print job. */
export function buildStornoBeleg(
  beleg: StornoBeleg,
  { retailStorno, giftCardShare, settings, ...letterhead }: StornoRequest,
): Uint8Array {
  const { stornoNumber, reason, staffName, content } = beleg;
  const paper = new PrintoutBuilder().init();
  printHead(paper, letterhead);
  printNumbers(paper, beleg);
  printAmounts(paper, beleg, settings ?? {});
  if (giftCardShare) paper.line(printText('refund_giftcard_share', giftCardShare)).separator();
  paper.feed().line(`${label('storno_reason')} ${reason ?? ''}`);
  paper.line(`${label('storno_by')} ${staffName ?? ''}`).feed(2);
  // A known customer is enough for signatures; retailStorno asks for them even without one.
  if (content?.customer || retailStorno) printSignatures(paper, beleg);
  paper.align('center').line(`*** ${printText('storno_receipt_footer')} ***`);
  // The barcode needs a number, so a document without one ends with the footer text.
  if (stornoNumber) paper.feed().barcode(stornoNumber).line(stornoNumber);
  return paper.feed(3).cut().toBuffer();
}

/** Prints the receipt of a voided or refunded order; archiving it is the caller's. Rejects with the printer's failure. */
export async function printStornoBeleg(
  printer: PrinterConfig,
  beleg: StornoBeleg,
  request: StornoRequest = {},
): Promise<void> {
  // Address and phone from the request win, and an empty string counts as not given. The stored
  // settings may be missing, hence the optional access here and the empty object used while
  // building.
  const settings = await lastReceiptSettings();
  const address = request.address || settings?.locationAddress || '';
  const phone = request.phone || settings?.locationPhone || '';
  // The spread has to come first, so that the settings, address and phone worked out above replace
  // those of the request. Business name, retailStorno and giftCardShare pass through unchanged.
  await printRaw(printer, buildStornoBeleg(beleg, { ...request, settings, address, phone }));
}
