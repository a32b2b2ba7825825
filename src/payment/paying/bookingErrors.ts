import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { cardBalanceErrorKey } from '../../loyalty/cardBalanceErrors.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import { failureText, paidRefusalText, refusalTextOf } from '../../service/refusalText.ts';

const KEYS: Readonly<Record<string, string>> = {
  voucher_invalid: 'voucher_err_invalid_at_booking',
  voucher_insufficient: 'voucher_err_insufficient',
  promotion_invalid: 'promotion_invalid',
  promotion_no_stacking: 'promotion_no_stacking',
  promotion_no_voucher: 'promotion_no_voucher',
  vpoints_insufficient: 'vpoints_insufficient',
  vpoints_no_combo: 'vpoints_no_combo',
  already_paid: 'loaded_order_already_paid',
  money_already_booked: 'money_already_booked',
  voucher_ticket_rejected: 'voucher_ticket_rejected',
  ticket_changed: 'ticket_changed_during_pay',
  register_locked: 'register_locked',
  pos_access_denied: 'login_no_access',
};

/** What a refused booking means to the cashier. */
export function mapServerError(code: string, t: Translate): string {
  if (/deposit/i.test(code)) return t('reservations_deposit_err_rejected', { code });
  const key = Object.hasOwn(KEYS, code) ? KEYS[code] : cardBalanceErrorKey(code);
  return key ? t(key) : (refusalTextOf(code) ?? failureText(undefined));
}

/** Why a booking failed. */
export function bookingErrorText(error: unknown): string {
  const { t } = useLanguageStore.getState();
  const code = errorCodeOf(error);
  if (!code) console.error('[Payment] Buchung fehlgeschlagen:', error);
  return code ? mapServerError(code, t) : failureText(error);
}

/** The same once the money is taken: nobody is asked to take it again. */
export const paidErrorText = (error: unknown): string => paidRefusalText(errorCodeOf(error)) ?? bookingErrorText(error);
