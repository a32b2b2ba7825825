import { useCartStore } from '../../cart/cartStore.ts';
import { confirmCartReplace } from '../../cart/collected/collectedMoneyDialogs.ts';
import { mayOpenTicket } from '../../cart/loaded/mayOpenTicket.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { alertIfTabPendingOffline } from '../../unsent/pendingChange.ts';
import { billCustomerCardTab, type CustomerCardTab } from '../customerCardTabs.ts';

/**
 * Makes one bill of all that a guest has on the card, and puts it into the cart. Nothing is loaded once nobody waits for it
 * any more, or another sale has begun. True when it is in the cart.
 */
export async function billTab(tab: CustomerCardTab, isAwaited: () => boolean): Promise<boolean> {
  if (alertIfTabPendingOffline(tab)) return false;
  const { t } = useLanguageStore.getState();
  const cart = useCartStore.getState();
  if (!(await confirmCartReplace(cart, { t, alert: showAlert }))) return false;
  const isWanted = () => isAwaited() && useCartStore.getState().items === cart.items;
  if (!isWanted()) return false;
  const { bill } = await billCustomerCardTab(tab.id);
  if (!isWanted() || !(await mayOpenTicket(bill))) return false;
  return isWanted() && useCartStore.getState().loadFromTicket(bill);
}
