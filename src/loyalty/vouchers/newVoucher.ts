import { useLanguageStore } from '../../i18n/languageStore.ts';
import { typedNumber, wholeCents } from '../../money.ts';
import { showToast } from '../../platform/notices.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { tellPrintFailure } from '../../printing/printerTrouble.ts';
import { api } from '../../service/api.ts';
import { sendChoice } from '../../service/openChoices.ts';
import { failureText } from '../../service/refusalText.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { handleDayCloseLockError } from '../../session/dayCloseGate.ts';
import { isOwner } from '../../session/signedInUser.ts';
import { monthsAfter } from './validity.ts';
import { serverErrorCode, voucherErrorKey } from './voucherErrors.ts';
import { printVoucherPaper, readVoucher, type VoucherRecord } from './voucherPaper.ts';

export type VoucherKind = 'PERCENTAGE' | 'FIXED_AMOUNT';

const LEAST_CENTS = 100;
const MOST_CENTS = 100_000;

/** Whole percent or Rappen, or the key of the text that says what is wrong with the typed value. */
export function readVoucherValue(kind: VoucherKind, text: string): number | string {
  const number = typedNumber(text);
  // Before rounding: 100.4 % is more than all of it.
  if (kind === 'PERCENTAGE') return number >= 1 && number <= 100 ? Math.round(number) : 'voucher_value_invalid_percent';
  if (!Number.isFinite(number) || number <= 0) return 'voucher_value_invalid_amount';
  const cents = wholeCents(number * 100);
  return cents >= LEAST_CENTS && cents <= MOST_CENTS ? cents : 'giftcard_amount_range';
}

interface Coupon {
  /** The percentage as typed. */
  text: string;
  expiryMonths: number | null;
  description: string;
}

async function couponFailure(error: unknown): Promise<string> {
  const { t } = useLanguageStore.getState();
  if (await handleDayCloseLockError(error, 'voucher')) return t('day_closed_title');
  const key = voucherErrorKey(error);
  return key ? t(key) : serverErrorCode(error) || failureText(error, 'voucher_create_failed');
}

/** Has the service make a coupon. Answers it, or the text that says why there is none. */
export async function createCoupon({ text, expiryMonths, description }: Coupon): Promise<VoucherRecord | string> {
  const { t } = useLanguageStore.getState();
  // Somebody else may have taken over at the lock since the dialog was opened.
  if (!isOwner(useAuthStore.getState().user)) return t('voucher_no_permission');
  const value = readVoucherValue('PERCENTAGE', text);
  if (typeof value === 'string') return t(value);
  try {
    const body = {
      kind: 'coupon',
      type: 'PERCENTAGE' as const,
      value,
      ...(expiryMonths !== null && { expiresAt: monthsAfter(serviceNow(), expiryMonths) }),
      ...(description && { description }),
    };
    // Whoever presses again after a lost answer gets the coupon that the service has made, and no second one.
    const { data } = await sendChoice('coupon', { value, expiryMonths, description }, (headers) =>
      api.post<{ voucher?: unknown } | null>('/pos/vouchers', body, { headers }),
    );
    return readVoucher(data?.voucher, { ...body, discountValue: value }) ?? t('voucher_create_failed');
  } catch (error) {
    return couponFailure(error);
  }
}

/** Prints a coupon; says so itself when it cannot. */
export async function printCoupon(voucher: VoucherRecord): Promise<void> {
  const { t } = useLanguageStore.getState();
  const printer = usePrinterStore.getState().getReceiptPrinter();
  if (!printer) return showToast(t('no_printer'));
  await printVoucherPaper(printer, voucher).catch(tellPrintFailure);
}
