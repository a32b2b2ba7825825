import { useLanguageStore } from '../../i18n/languageStore.ts';
import { cardBalanceFailureText } from '../../loyalty/cardBalanceErrors.ts';
import { mapServerError } from '../paying/bookingErrors.ts';

/** Why a card could not be read, found or debited. */
export const ccErrText = (error: unknown): string =>
  cardBalanceFailureText(error, (code) => {
    const { t } = useLanguageStore.getState();
    return code ? mapServerError(code, t) : t('error');
  });
