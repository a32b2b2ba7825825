import { fieldsOf } from '../../platform/outsideData.ts';
import { ApiFailure, errorCodeOf, isRefused, statusOf } from '../../service/apiFailure.ts';

/*
 * What the service says when it refuses something about vouchers and gift cards.
 */

export const ONLINE_PAID_REFUND_CODE = 'online_paid_refund_via_owner_panel';
export const COUPON_FIXED_NOT_ALLOWED_CODE = 'coupon_fixed_amount_not_allowed';
export const GIFTCARD_REQUIRES_PAID_SALE_CODE = 'giftcard_requires_paid_sale';

const MONEY_RULES: Readonly<Record<string, string>> = {
  [ONLINE_PAID_REFUND_CODE]: 'err_online_paid_refund_owner_panel',
  [COUPON_FIXED_NOT_ALLOWED_CODE]: 'err_coupon_fixed_amount_not_allowed',
};

/** The key of the text for a rule about money that the service has enforced; null for any other code. */
export function vave3ErrorKey(code: unknown): string | null {
  const word = typeof code === 'string' ? code.trim() : '';
  return Object.hasOwn(MONEY_RULES, word) ? (MONEY_RULES[word] ?? null) : null;
}

/** The service's word for the failure, or an empty text. */
export const serverErrorCode = (error: unknown): string => errorCodeOf(error) ?? '';

const reasonOf = (error: unknown): unknown =>
  fieldsOf(error instanceof ApiFailure ? error.response?.data : undefined).reason;

/** Each unit of the sale has its code already. */
export const isGiftCardAlreadyIssued = (error: unknown): boolean =>
  serverErrorCode(error) === GIFTCARD_REQUIRES_PAID_SALE_CODE && reasonOf(error) === 'sale_already_issued';

/** The key of the text for why a voucher was not made; null where no text says more than the code. */
export function voucherErrorKey(error: unknown): string | null {
  const code = serverErrorCode(error);
  if (code === 'no_permission' || (code === 'forbidden' && statusOf(error) === 403)) return 'voucher_no_permission';
  if (isGiftCardAlreadyIssued(error)) return 'err_giftcard_sale_already_issued';
  if (code === GIFTCARD_REQUIRES_PAID_SALE_CODE) return 'err_giftcard_requires_paid_sale';
  return vave3ErrorKey(code);
}

/** Whether the same request may succeed later. */
export const isRetryableVoucherError = (error: unknown): boolean => !isRefused(error);
