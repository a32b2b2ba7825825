import { useLanguageStore } from '../../i18n/languageStore.ts';
import { type FieldKinds, fieldsOf, withKinds } from '../../platform/outsideData.ts';
import type { PrintedVoucher } from '../../printing/layouts/voucherReceipt.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import type { PrinterConfig } from '../../printing/printerStore.ts';
import { useAuthStore } from '../../session/authStore.ts';

/** A voucher as the service has made it. */
export interface VoucherRecord extends PrintedVoucher {
  type: 'PERCENTAGE' | 'FIXED_AMOUNT';
}

const KINDS: FieldKinds<PrintedVoucher> = {
  code: 'string',
  type: 'string',
  discountValue: 'number',
  expiresAt: 'string',
};

/**
 * A voucher in the service's answer. What that leaves out is as it was asked for; nothing for one that has no code, or of
 * which nobody knows the worth: a guest could not be handed that.
 */
export function readVoucher(sent: unknown, asked: Partial<VoucherRecord> = {}): VoucherRecord | undefined {
  const { code, type, discountValue, expiresAt } = withKinds(fieldsOf(sent) as unknown as PrintedVoucher, KINDS);
  const value = discountValue ?? asked.discountValue;
  if (!code || value === undefined) return undefined;
  return {
    code,
    type: (type ?? asked.type) === 'PERCENTAGE' ? 'PERCENTAGE' : 'FIXED_AMOUNT',
    discountValue: value,
    expiresAt: (expiresAt === undefined ? asked.expiresAt : expiresAt) ?? null,
  };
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
