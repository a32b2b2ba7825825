import { useLanguageStore } from '../i18n/languageStore.ts';
import { formatFrancs } from '../money.ts';
import { fieldsOf, textOf } from '../platform/outsideData.ts';
import { ApiFailure, errorCodeOf } from '../service/apiFailure.ts';
import { CardReadFailure, readFailureKey } from './cardReader/cardReader.ts';

const KEYS: Readonly<Record<string, string>> = {
  card_balance_insufficient: 'ccb_err_insufficient',
  card_account_not_found: 'ccb_err_no_account',
  customer_card_hold_missing: 'ccb_err_hold_missing',
  customer_card_line_invalid: 'ccb_err_hold_missing',
  customer_card_topup_not_parkable: 'ccb_err_topup_not_parkable',
  customer_card_topup_not_refundable: 'ccb_err_topup_not_refundable',
  customer_card_refund_required: 'ccb_err_refund_required',
  customer_card_refund_exceeds_paid: 'ccb_err_refund_exceeds',
  customer_card_not_allowed_here: 'ccb_err_not_here',
  customer_card_tab_disabled: 'cc_err_disabled',
  card_account_exists: 'ccb_err_exists',
  card_in_use_as_tab: 'ccb_err_in_use_as_tab',
  card_in_use_as_balance: 'ccb_err_in_use_as_balance',
  card_balance_not_zero: 'ccb_err_not_zero',
  card_hold_open: 'ccb_err_hold_open',
  credit_limit_invalid: 'ccb_err_limit_invalid',
  invalid_amount: 'ccb_err_amount',
  invalid_pin: 'cc_err_invalid_pin',
  pin_format: 'cc_err_pin_format',
  no_permission: 'cc_err_no_permission',
  idempotency_conflict: 'ccb_err_retry',
};

/** The key of the text for what the service refused on a customer card's balance; none for any other code. */
export const cardBalanceErrorKey = (code: string): string | undefined =>
  Object.hasOwn(KEYS, code) ? KEYS[code] : undefined;

/** Why a card could not be read, found, debited or changed. `otherwise` words what only the caller knows. */
export function cardBalanceFailureText(error: unknown, otherwise: (code: string | undefined) => string): string {
  const { t } = useLanguageStore.getState();
  if (error instanceof CardReadFailure) return t(readFailureKey(error));
  const answer = error instanceof ApiFailure ? error.response : undefined;
  if (!answer) return t('ccb_err_network');
  const code = errorCodeOf(error);
  const key = cardBalanceErrorKey(code ?? '');
  const { availableCents, holder } = fieldsOf(answer.data);
  const amount = typeof availableCents === 'number' ? formatFrancs(availableCents) : '';
  return key ? t(key, { amount, name: textOf(holder) }) : otherwise(code);
}
