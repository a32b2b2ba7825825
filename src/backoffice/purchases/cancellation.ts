import { createStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import { inWords, isOutcomeOpen, once } from '../../service/openChoices.ts';
import { type Purchase, readPurchase } from './purchase.ts';
import { mapError } from './purchaseErrors.ts';

interface Options {
  /** The purchase as it is by now. */
  readNow: (purchase: Purchase) => Promise<Purchase | undefined>;
  onCancelled: (purchase: Purchase) => void;
  /** It may have been cancelled after all, or by somebody else. */
  onFailed: () => void;
}

export type Cancellation = ReturnType<typeof createCancellation>;

/** One opening of the dialog that asks why a purchase is cancelled. */
export function createCancellation(purchase: Purchase, { readNow, onCancelled, onFailed }: Options) {
  const store = createStore(() => ({ reason: '', busy: false }));
  const { getState, setState } = store;
  return {
    store,
    purchase,
    type: (reason: string) => setState({ reason }),

    doCancel: async (): Promise<void> => {
      const { t } = useLanguageStore.getState();
      const reason = getState().reason.trim();
      if (getState().busy) return;
      if (!reason) return showAlert(t('error'), t('purchase_err_reason_required'));
      setState({ busy: true });
      const path = `/pos/purchases/${encodeURIComponent(purchase.id)}/cancel`;
      try {
        // Pressed again after a lost answer, it must not pay the money back into the books twice.
        const cancelled = await once<Purchase>(path, reason, {
          send: async (headers) => readPurchase((await inWords(api.post(path, { reason }, { headers }))).data),
          look: async () => {
            const found = await readNow(purchase);
            return found?.status === 'CANCELLED' ? found : null;
          },
        });
        onCancelled(cancelled);
        showToast(t('purchase_cancelled_ok'), { subject: purchase.id }); // in place of "booked"
      } catch (error) {
        const unclearHint = t('booking_unclear_hint', { button: t('purchase_cancel') });
        showAlert(t('error'), isOutcomeOpen(error) ? unclearHint : mapError(errorCodeOf(error)));
        onFailed();
      } finally {
        setState({ busy: false });
      }
    },
  };
}
