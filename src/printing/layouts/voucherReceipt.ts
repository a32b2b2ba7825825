import { formatDateAndTime, formatPrintDate, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { formatChf } from '../../money.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import type { PrinterConfig } from '../printerStore.ts';
import { printText } from '../printText.ts';
import { archiveReceipt } from '../receiptArchive.ts';
import { validTime } from '../receiptRules.ts';
import { printRaw } from '../transports/printRaw.ts';
import { PrintoutBuilder } from './printoutBuilder.ts';

/** A voucher or gift card as it is handed to its buyer. */
export interface PrintedVoucher {
  code: string;
  /** "PERCENTAGE"; anything else is an amount. */
  type: string;
  /** Percent, or Rappen. */
  discountValue: number;
  expiresAt?: string | null;
}

export interface VoucherTexts {
  businessName: string;
  title: string;
  /** Where it can be redeemed. */
  redeemHint: string;
  /** How to keep it on the phone. */
  giftcardHint: string;
  staffName?: string | null;
}

const valueText = ({ type, discountValue }: PrintedVoucher): string =>
  type === 'PERCENTAGE' ? `${discountValue}%` : formatChf(discountValue);

export function buildVoucherReceipt(voucher: PrintedVoucher, texts: VoucherTexts, printedAt: Date): Uint8Array {
  const { code, expiresAt } = voucher;
  const { businessName, title, redeemHint, giftcardHint } = texts;
  const validUntil = validTime(expiresAt);
  const paper = new PrintoutBuilder().init().align('center').boldLine(businessName);
  paper.line(formatDateAndTime(printedAt, PAPER_LOCALE));
  paper.separator('=').headline(title).separator('=').feed();
  paper.headline(code).feed();
  paper.boldLine(valueText(voucher), 'tall');
  if (validUntil) paper.line(`${printText('voucher_valid_until')}: ${formatPrintDate(validUntil, PAPER_LOCALE)}`);
  paper.feed().qrCode(code).feed().separator().align('left');
  paper.line(redeemHint).feed().line(giftcardHint).separator();
  return paper.feed(3).cut().toBuffer();
}

/** Prints a voucher and has the service keep a copy. Rejects with the printer's failure. */
export async function printVoucherReceipt(
  printer: PrinterConfig,
  voucher: PrintedVoucher,
  texts: VoucherTexts,
): Promise<void> {
  await printRaw(printer, buildVoucherReceipt(voucher, texts, new Date(serviceNow())));
  const { code, type, discountValue, expiresAt } = voucher;
  void archiveReceipt({
    receiptType: 'BON',
    receiptNumber: `VOUCHER-${code}`,
    content: {
      kind: 'VOUCHER',
      code,
      type,
      discountValue,
      expiresAt: expiresAt ?? null,
      valueStr: valueText(voucher),
      businessName: texts.businessName,
    },
    staffName: texts.staffName || 'POS',
  });
}
