import { useLanguageStore } from '../../i18n/languageStore.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import { ApiFailure, errorCodeOf } from '../../service/apiFailure.ts';
import { failureText } from '../../service/refusalText.ts';
import { CardReadFailure, readFailureKey } from '../cardReader/cardReader.ts';

const TAB_KEYS: Readonly<Record<string, string>> = {
  card_tab_already_open: 'cc_err_already_open',
  card_tab_not_found: 'cc_err_not_found',
  card_tab_not_open: 'cc_err_not_found',
  card_tab_empty: 'cc_err_empty',
  customer_card_tab_disabled: 'cc_err_disabled',
  invalid_pin: 'cc_err_invalid_pin',
  no_permission: 'cc_err_no_permission',
  card_uid_invalid: 'cc_err_uid_invalid',
  name_required: 'cc_err_name_required',
  card_in_use_as_balance: 'ccb_err_in_use_as_balance',
};

/** Why something with a guest's tab did not work. */
export function tabFailureText(error: unknown): string {
  const { t } = useLanguageStore.getState();
  if (error instanceof CardReadFailure) return t(readFailureKey(error));
  const code = errorCodeOf(error) ?? '';
  const { holder } = fieldsOf(error instanceof ApiFailure ? error.response?.data : undefined);
  const key = Object.hasOwn(TAB_KEYS, code) ? TAB_KEYS[code] : undefined;
  return key ? t(key, { name: textOf(holder) }) : failureText(error, 'error');
}
