import { collectedCents } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { isCardPaymentActive } from '../../terminals/terminalLock.ts';
import { usePaymentStore } from './paymentStore.ts';

/** Closes the dialog, after a question when money is on its way or collected. That stays with the cart. */
export function requestClose(): void {
  const { t } = useLanguageStore.getState();
  const { owner, paidSplitLegs } = usePaymentStore.getState();
  const ask = (title: string, text: string, stay: string): void =>
    showAlert(title, text, [
      { label: stay, kind: 'cancel' },
      { label: t('terminal_payment_close_anyway'), kind: 'destructive', onPress: () => owner?.onClose() },
    ]);
  const cents = collectedCents(paidSplitLegs);
  if (isCardPaymentActive())
    ask(t('terminal_payment_running_title'), t('terminal_payment_close_message'), t('terminal_payment_wait'));
  else if (cents > 0) {
    const amount = formatFrancs(cents);
    ask(t('split_collected_close_title'), t('split_collected_close_msg', { amount }), t('back'));
  } else owner?.onClose();
}
