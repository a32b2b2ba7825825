import { useLanguageStore } from '../../i18n/languageStore.ts';
import { cardBalanceErrorKey } from '../../loyalty/cardBalanceErrors.ts';
import { CardReadFailure } from '../../loyalty/cardReader.ts';
import { formatFrancs } from '../../money.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { ApiFailure, errorCodeOf } from '../../service/apiFailure.ts';
import { mapServerError } from '../paying/bookingErrors.ts';

const READER_KEYS: Readonly<Record<string, string>> = {
  NFC_UNAVAILABLE: 'cc_nfc_unavailable',
  NFC_BUSY: 'cc_nfc_busy',
};

/** Why a card could not be read, found or debited. */
export function ccErrText(error: unknown): string {
  const { t } = useLanguageStore.getState();
  if (error instanceof CardReadFailure) return t(READER_KEYS[error.code] ?? 'cc_nfc_timeout');
  const answer = error instanceof ApiFailure ? error.response : undefined;
  if (!answer) return t('ccb_err_network');
  const code = errorCodeOf(error);
  const key = cardBalanceErrorKey(code ?? '');
  const { availableCents } = fieldsOf(answer.data);
  if (key) return t(key, typeof availableCents === 'number' ? { amount: formatFrancs(availableCents) } : {});
  return code ? mapServerError(code, t) : t('error');
}
