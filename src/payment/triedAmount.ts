import { mayBeBooked } from '../cart/collected/triedBooking.ts';
import { mayChangeCart } from '../cart/store/cartHold.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { showAlert } from '../platform/notices.ts';

/**
 * True, and said, for a sale whose booking may have gone through: it is only asked for again, and what came to it meanwhile
 * would be in no books, or all of it there twice.
 */
export function refusesOtherAmount(titleKey = 'checkout'): boolean {
  if (!mayBeBooked()) return false;
  const { t } = useLanguageStore.getState();
  showAlert(t(titleKey), t('pay_voucher_locked_attempted'));
  return true;
}

/** Whether the tip can be changed now; a no is said. */
export const mayChangeTip = (): boolean => mayChangeCart() && !refusesOtherAmount('tip');
