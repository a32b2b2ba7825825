import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useCartStore } from '../cartStore.ts';
import { confirmCartReplace } from '../collected/collectedMoneyDialogs.ts';

/**
 * Puts a ticket or order in place of what is in the cart, if the cashier agrees. Once nobody waits for it any more, because
 * the screen or dialog has closed, nothing is loaded. True when it is in the cart.
 */
export async function replaceCart(ticket: OrderRecord, isAwaited: () => boolean): Promise<boolean> {
  const { t } = useLanguageStore.getState();
  const cart = useCartStore.getState();
  if (!isAwaited() || !(await confirmCartReplace(cart, { t, alert: showAlert }))) return false;
  // The answer was about the cart as it was then.
  const { items, loadFromTicket } = useCartStore.getState();
  return isAwaited() && items === cart.items && loadFromTicket(ticket);
}
