import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showToast } from '../../platform/notices.ts';
import { uuid } from '../../platform/uuid.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf, isNetworkFailure } from '../../service/apiFailure.ts';
import { useCashStatusStore } from './cashStatusStore.ts';
import { printSkimReceipt } from './skimReceipt.ts';

/**
 * Books cash that was taken out of the drawer, for as long as one dialog is open: there, the same amount and note go out
 * under the same key, so that a second press after a lost answer books nothing twice. Answers the key of an error text,
 * or null once it is booked.
 */
export function createSkim() {
  const keys = new Map<string, string>();
  return async (amountCents: number, typedNote: string): Promise<string | null> => {
    if (!(amountCents > 0)) return 'cash_skim_invalid_amount';
    const note = typedNote.trim();
    const about = `${amountCents} ${note}`;
    const key = keys.get(about) ?? uuid();
    keys.set(about, key);
    const options = { headers: { 'Idempotency-Key': key }, unclearIsNoAnswer: true };
    try {
      await api.post('/pos/cash-skim', { amountCents, ...(note && { note }) }, options);
    } catch (error) {
      if (isNetworkFailure(error)) return 'ccb_err_retry';
      return errorCodeOf(error) === 'permission_denied' ? 'cash_skim_no_permission' : 'cash_skim_failed';
    }
    keys.delete(about);
    await useCashStatusStore.getState().refresh();
    showToast(useLanguageStore.getState().t('cash_skim_success'));
    void printSkimReceipt(amountCents, note);
    return null;
  };
}
