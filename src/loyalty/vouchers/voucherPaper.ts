import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { PrintedVoucher } from '../../printing/layouts/voucherReceipt.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import type { PrinterConfig } from '../../printing/printerStore.ts';
import { useAuthStore } from '../../session/authStore.ts';

/** A voucher as the service has made it. */
export interface VoucherRecord extends PrintedVoucher {
  type: 'PERCENTAGE' | 'FIXED_AMOUNT';
}

/** Who hands out the paper. */
export function issuerOnPaper(): { businessName: string; staffName: string } {
  const { user } = useAuthStore.getState();
  return { businessName: user?.restaurant?.name || 'Velnora POS', staffName: user?.name || 'POS' };
}

/** Prints what the guest takes along. Rejects with the printer's failure. */
export function printVoucherPaper(printer: PrinterConfig, voucher: PrintedVoucher): Promise<void> {
  const { t, tPrint } = useLanguageStore.getState();
  return PrinterManager.printVoucherReceipt(printer, voucher, {
    ...issuerOnPaper(),
    title: t('voucher_receipt_title'),
    redeemHint: tPrint('voucher_redeem_hint'),
    giftcardHint: tPrint('voucher_giftcard_hint'),
  });
}
