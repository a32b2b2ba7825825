/*
 * Turns an order into a paper that shows goods, options and a code for an exchange, but no
 * amounts. `printGiftReceipt` gathers the logo and the code, passes both to `buildGiftReceipt` for
 * the bytes, prints these and then hands a copy to the archive. The layout itself waits for
 * nothing and reads no clock, since all it needs comes in as `GiftContent`. Trouble with the link
 * falls back to the order number, while a failed print reaches the caller.
 */
import { formatDateAndTime, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { api } from '../../service/api.ts';
import { type OrderLine, type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { warrantyLineFor } from '../../shop/products/declarations.ts';
import type { PrinterConfig } from '../printerStore.ts';
import { printText } from '../printText.ts';
import { archiveReceipt } from '../receiptArchive.ts';
import { fetchLogoBitmap, type LogoBitmap } from '../receiptLogo.ts';
import type { ReceiptSettings } from '../receiptSettings.ts';
import { printRaw } from '../transports/printRaw.ts';
import { PrintoutBuilder } from './printoutBuilder.ts';
import { amountAndName } from './receiptItems.ts';

/** No guest waits longer for the link; the order number serves as well. */
const LINK_TIMEOUT_MS = 3000;

/**
 * Takes the blank before the bracket along: "Gross (+CHF 2.00)" becomes "Gross". A price outside
 * brackets stays, and `giftOptions` then drops the whole part.
 */
const PRICE = /\s*\(\+?\s*CHF[^)]*\)/g;

/** What was chosen for a line, without anything that tells its price. */
const giftOptions = (optionsText: string): string[] =>
  optionsText
    .split(', ')
    .map((part) => part.replace(PRICE, '').trim())
    .filter((part) => part && !/CHF|%/.test(part));

function printGiftLine(paper: PrintoutBuilder, line: OrderLine): void {
  // The size holds until it is changed, so it has to go back before the options, or they would
  // print tall too.
  paper.doubleHeight(true).line(amountAndName(line)).doubleHeight(false);
  for (const option of giftOptions(line.optionsText ?? '')) paper.line(`  ${option}`);
  if (line.serialNumber) paper.line(`  SN: ${line.serialNumber}`);
  const warranty = warrantyLineFor(line, printText);
  if (warranty) paper.line(`  ${warranty}`);
}

interface GiftContent {
  order: OrderRecord;
  businessName: string;
  logo: LogoBitmap | null;
  /** What the code for the exchange says. */
  proof: string;
  printedAt: Date;
}

/** Proves what was bought, and tells no price. */
export function buildGiftReceipt({ order, businessName, logo, proof, printedAt }: GiftContent): Uint8Array {
  const paper = new PrintoutBuilder().init().align('center');
  if (logo) paper.rasterImage(logo.width, logo.height, logo.data).feed();
  paper.boldLine(businessName).separator('=');
  paper.headline(printText('gift_receipt_title')).separator('=').align('left');

  const no = orderDisplayNumber(order);
  const printNumber = () => paper.field('receipt_order', no);
  // Without a number the field still prints, with an empty value, but no `bar` is made of it.
  if (no) paper.special({ k: 'bar', label: printText('receipt_order'), no }, printNumber);
  else printNumber();
  paper.field('receipt_date', formatDateAndTime(printedAt, PAPER_LOCALE)).separator();
  for (const line of order.items ?? []) printGiftLine(paper, line);

  paper.separator().align('center').qrCode(proof).feed().line(printText('gift_receipt_note'));
  // The ticket number goes first; an order with neither number gets no barcode.
  const number = order.ticketNumber || order.orderNumber;
  if (number) paper.feed().barcode(number).line(number);
  return paper.feed(3).cut().toBuffer();
}

/** The link to the receipt, else the order's number. */
async function proofOf(order: OrderRecord): Promise<string> {
  // Found before the request, so that every way out of here has something to print.
  const number = order.orderNumber || orderDisplayNumber(order);
  if (!order.id) return number;
  try {
    const path = `/pos/receipts/${encodeURIComponent(order.id)}/qr`;
    const { data } = await api.post<{ url?: string; qrUrl?: string } | null>(
      path,
      { kind: 'gift' },
      { timeout: LINK_TIMEOUT_MS },
    );
    // An empty link counts as none, because `||` passes over it.
    return data?.url || data?.qrUrl || number;
  } catch {
    // A timeout ends here as well, so `proofOf` does not reject and the paper prints with the
    // number.
    return number;
  }
}

export interface GiftReceiptRequest {
  businessName: string;
  receiptSettings: ReceiptSettings | null;
  staffName?: string | null;
}

/** Prints the gift receipt of an order and has the service keep a copy. Rejects with the printer's failure. */
export async function printGiftReceipt(
  printer: PrinterConfig,
  order: OrderRecord,
  { businessName, receiptSettings, staffName }: GiftReceiptRequest,
): Promise<void> {
  const printedAt = new Date(serviceNow());
  // Both run at once, so the guest waits for the slower one and not for their sum.
  const [logo, proof] = await Promise.all([
    fetchLogoBitmap(receiptSettings?.logoUrl, receiptSettings?.logoContrast),
    proofOf(order),
  ]);
  // Has to come before the archive: when the printer fails, the function ends here and no copy is
  // kept of a paper that nobody got.
  await printRaw(printer, buildGiftReceipt({ order, businessName, logo, proof, printedAt }));
  const { id, orderNumber, referenceNumber, items } = order;
  // Not waited for, so the caller is done once the paper is printed. The copy holds names and
  // quantities, and no price either.
  void archiveReceipt({
    ...(id && { orderId: id }),
    receiptType: 'GIFT',
    receiptNumber: `GIFT-${orderNumber || orderDisplayNumber(order)}`,
    content: {
      kind: 'GIFT_RECEIPT',
      orderNumber: orderNumber ?? null,
      referenceNumber: referenceNumber ?? null,
      items: (items ?? []).map(({ productName, quantity }) => ({ productName, quantity })),
    },
    staffName: staffName || 'POS',
  });
}
