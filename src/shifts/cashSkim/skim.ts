import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showToast } from '../../platform/notices.ts';
import { surely } from '../../platform/surely.ts';
import { uuid } from '../../platform/uuid.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useCashStatusStore } from './cashStatusStore.ts';
import { finishEarlierSkim, openSkim, type Skim, type SkimResult, sendSkim } from './openSkim.ts';
import { printSkimReceipt } from './skimReceipt.ts';

/**
 * Books cash that was taken out of the drawer, for as long as one dialog is open. While the outcome of a withdrawal is open,
 * the same amount and note from the same dialog are that one. Any other waits until staff have heard of it: they may have
 * meant the same money.
 */
export function createSkim() {
  let own: string | undefined;
  return async (amountCents: number, typedNote: string): Promise<SkimResult> => {
    if (!(amountCents > 0)) return { is: 'refused', errorKey: 'cash_skim_invalid_amount' };
    const note = typedNote.trim();
    const earlier = await surely(openSkim.read);
    const isSame = earlier?.key === own && earlier?.amountCents === amountCents && earlier.note === note;
    if (earlier && !isSame) return { ...(await finishEarlierSkim(earlier)), is: 'refused' };

    const takenBy = useAuthStore.getState().user?.name || 'POS';
    const skim: Skim = earlier ?? { key: uuid(), amountCents, note, at: serviceNow(), takenBy };
    own = skim.key;
    if (!earlier && !(await openSkim.change(() => skim))) {
      void openSkim.change(() => null);
      return { is: 'refused', errorKey: 'cash_skim_failed' };
    }
    const result = await sendSkim(skim, !!earlier);
    if (result.is === 'booked') {
      await useCashStatusStore.getState().refresh();
      showToast(useLanguageStore.getState().t('cash_skim_success'));
      void printSkimReceipt(amountCents, note, skim);
    }
    // Only now that staff know: should the register end before, the next start tells them.
    if (result.is !== 'open') void openSkim.change(() => null);
    return result;
  };
}
