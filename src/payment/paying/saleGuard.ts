import { useCartStore } from '../../cart/cartStore.ts';
import type { CartStore } from '../../cart/store/cartActions.ts';
import { cartHolds } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { settleBlockMessageKey } from '../../service/orders/payable.ts';
import { isVoucherSaleLine } from '../../shop/products/catalogue.ts';
import { isCardPaymentActive } from '../../terminals/terminalLock.ts';
import { chargedCardWaits } from '../cards/chargeQuestions.ts';
import { setError, usePaymentStore } from './paymentStore.ts';

export const sellsVouchers = ({ items }: Pick<CartStore, 'items'>): boolean =>
  items.some(({ product }) => isVoucherSaleLine(product.id));

/** Keys of the texts that tell why; without a title it belongs on the error line. */
interface Refusal {
  title?: string;
  text: string;
}

/** Why vouchers in the cart, sold or redeemed, keep it from being paid. */
function voucherRefusal(cart: CartStore): Refusal | null {
  const sellsVoucher = sellsVouchers(cart);
  if (cart.vPointsRedeem && (cart.voucherCode || sellsVoucher))
    return { title: 'pay_vpoints', text: 'vpoints_no_combo' };
  if (!sellsVoucher) return null;
  if (!cartHolds(cart, 'newSale')) return { title: 'voucher', text: 'voucher_not_on_loaded_ticket' };
  if (cart.getDiscountCents() > 0 || cart.items.some(({ itemDiscount }) => itemDiscount))
    return { title: 'voucher', text: 'giftcard_no_discount_combo' };
  return null;
}

/** Why the sale in the cart must not be paid now: the first rule that applies. */
export function saleRefusal(
  cart: CartStore,
  { terminalWorks, amountIsChecked }: { terminalWorks: boolean; amountIsChecked: boolean },
): Refusal | null {
  if (terminalWorks) return { title: 'terminal_payment_running_title', text: 'terminal_payment_running_message' };
  // Money that was already charged can always be booked.
  if (!cart.chargedCard) {
    const reason = cart.getSettleBlockReason();
    if (reason) return { title: 'loaded_order_title', text: settleBlockMessageKey(reason) };
    if (amountIsChecked) return { text: 'loaded_order_checking' };
  }
  return voucherRefusal(cart);
}

function report({ title, text }: Refusal): void {
  const { t } = useLanguageStore.getState();
  if (title) showAlert(t(title), t(text));
  else setError(t(text));
}

/** True, and said, when no way of paying would take the vouchers in the cart. Asked before anybody counts cash. */
export function refusesVouchers(): boolean {
  const refusal = voucherRefusal(useCartStore.getState());
  if (refusal) report(refusal);
  return !!refusal;
}

/**
 * True, and said, when the sale must not be paid now: because of a voucher in it, which gave this its name, a terminal at
 * work, an amount that is still being checked, or a charged card that waits. Every paying action asks this first.
 */
export function giftCardSaleBlocked(): boolean {
  const refusal = saleRefusal(useCartStore.getState(), {
    terminalWorks: isCardPaymentActive(),
    amountIsChecked: usePaymentStore.getState().loadedRefreshState === 'pending',
  });
  if (!refusal) return chargedCardWaits();
  report(refusal);
  return true;
}
