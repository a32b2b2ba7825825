import { useCartStore } from '../cart/cartStore.ts';
import { type CartState, isNewSale } from '../cart/store/cartState.ts';
import { showComingSoon } from '../i18n/comingSoon.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { showAlert } from '../platform/notices.ts';
import { sellsVouchers } from './paying/saleGuard.ts';

/** Points pay only for a new sale, and once. */
export const takesPoints = (cart: CartState): boolean => !cart.vPointsRedeem && isNewSale(cart);

/** Asks whose points pay for the sale. Not available yet. */
export function openPointsPayment(): void {
  const { t } = useLanguageStore.getState();
  const cart = useCartStore.getState();
  if (cart.voucherCode || sellsVouchers(cart)) showAlert(t('pay_vpoints'), t('vpoints_no_combo'));
  else showComingSoon('pay_vpoints');
}
