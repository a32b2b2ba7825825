import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { TextParameters } from '../../i18n/texts.ts';
import { formatFrancs, wholeCents } from '../../money.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { collectedMoneyCents } from '../collected/paymentLegs.ts';
import { type CartState, isLoadedOrderLocked } from './cartState.ts';
import { subtotalCents } from './cartTotals.ts';

/** Says why an action changed nothing. */
export function showRefusal(titleKey: string, textKey: string): void {
  const { t } = useLanguageStore.getState();
  console.warn('[Cart] Aktion gesperrt:', textKey);
  showAlert(t(titleKey), t(textKey));
}

/** Says something about the cart that has to be read. */
export function showCartNotice(titleKey: string, textKey: string, parameters: TextParameters): void {
  const { t } = useLanguageStore.getState();
  console.warn('[Cart] Hinweis:', textKey, parameters);
  showAlert(t(titleKey), t(textKey, parameters));
}

export const showLongToast = (textKey: string, parameters?: TextParameters): void =>
  showToast(useLanguageStore.getState().t(textKey, parameters), { long: true });

/** How the prices of the sale's customer stand. */
export const reportCustomerPrices = (textKey: string): void =>
  showToast(useLanguageStore.getState().t(textKey), { error: true, subject: 'customerPrices' });

/** True, and said, while a loaded order is in the cart on which nothing can be changed. */
export function refusesLockedOrder(cart: CartState): boolean {
  if (!isLoadedOrderLocked(cart)) return false;
  showRefusal('loaded_order_title', 'loaded_order_locked');
  return true;
}

/** Tells the cashier what was already taken in for the sale. */
export const showMoneyCollected = (cents: number): void =>
  showCartNotice('cart_collected_locked_title', 'cart_collected_locked_msg', { amount: formatFrancs(cents) });

/** True, and said, when money was taken in, so that the sale must not become smaller. */
export function refusesCollectedMoney(cart: CartState): boolean {
  const cents = collectedMoneyCents(cart);
  if (cents > 0) showMoneyCollected(cents);
  return cents > 0;
}

export interface CappedDiscount {
  rawCents: number;
  appliedCents: number;
}

/** Whether a fixed cart discount is larger than the goods. */
export function cappedDiscountOf(cart: CartState): CappedDiscount | null {
  if (cart.discount?.type !== 'FIXED') return null;
  const rawCents = Math.max(0, wholeCents(cart.discount.amountCents));
  const appliedCents = Math.max(0, subtotalCents(cart));
  return rawCents > appliedCents ? { rawCents, appliedCents } : null;
}

/** Says so when a change made the cart discount larger than the goods. */
export function noteDiscountCapped(before: CappedDiscount | null, cart: CartState): void {
  const capped = before || !cart.items.length ? null : cappedDiscountOf(cart);
  if (capped)
    showCartNotice('voucher', 'voucher_capped_to_goods', {
      discount: formatFrancs(capped.rawCents),
      applied: formatFrancs(capped.appliedCents),
    });
}
