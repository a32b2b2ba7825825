import { mayBeBooked } from '../cart/collected/triedBooking.ts';
import { mayChangeCart } from '../cart/store/cartHold.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { showAlert } from '../platform/notices.ts';

/**
 * Whether the tip can be changed now; a no is said. A booking that may have gone through is only asked for again, and a
 * tip that the guest gave meanwhile would be in no books.
 */
export function mayChangeTip(): boolean {
  if (!mayChangeCart()) return false;
  if (!mayBeBooked()) return true;
  const { t } = useLanguageStore.getState();
  showAlert(t('tip'), t('pay_voucher_locked_attempted'));
  return false;
}
