import { useLanguageStore } from '../i18n/languageStore.ts';
import { printVoucherPaper } from '../loyalty/vouchers/voucherPaper.ts';
import type { StornoRequest } from '../printing/layouts/stornoBeleg.ts';
import { readStorno, type StornoBeleg } from '../printing/layouts/stornoRecord.ts';
import type { PrintedVoucher } from '../printing/layouts/voucherReceipt.ts';
import { PrinterManager } from '../printing/printerManager.ts';
import { type PrinterConfig, usePrinterStore } from '../printing/printerStore.ts';
import { useAuthStore } from '../session/authStore.ts';
import { getBusinessMode } from '../shop/businessMode.ts';

/** The papers that tickets bring: they all come from the receipt printer, and name the business and who prints them. */

export function slipPrinter(): PrinterConfig | null {
  const { getReceiptPrinter, selectedPrinter } = usePrinterStore.getState();
  return getReceiptPrinter() ?? selectedPrinter;
}

function neededPrinter(): PrinterConfig {
  const printer = slipPrinter();
  if (!printer) throw new Error(useLanguageStore.getState().t('no_printer'));
  return printer;
}

export function businessOnPaper() {
  const { user } = useAuthStore.getState();
  return {
    name: user?.restaurant?.name || '',
    address: user?.location?.address || '',
    phone: user?.location?.phone || '',
    staffName: user?.name || '',
  };
}

/** The service's document of a void or a refund. Rejects with the printer's failure. */
export async function printStorno(storno: StornoBeleg, giftCardShare?: StornoRequest['giftCardShare']): Promise<void> {
  const { name: businessName, address, phone } = businessOnPaper();
  const retailStorno = getBusinessMode() === 'retail';
  const about = { businessName, address, phone, retailStorno, giftCardShare };
  await PrinterManager.printStornoBeleg(neededPrinter(), readStorno(storno), about);
}

export const printVoucher = async (voucher: PrintedVoucher): Promise<void> =>
  printVoucherPaper(neededPrinter(), voucher);

export const printGiftCard = (code: string, cents: number): Promise<void> =>
  printVoucher({ code, type: 'FIXED_AMOUNT', discountValue: cents });
