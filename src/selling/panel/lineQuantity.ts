import { useCartStore } from '../../cart/cartStore.ts';
import { chargesLeftBehind } from '../../cart/collected/chargedSale.ts';
import { isAsLeftHere, lastKnownTicket } from '../../cart/loaded/loadedTicketBase.ts';
import { refusesCollectedMoney } from '../../cart/store/cartNotices.ts';
import { type CartState, cartHolds } from '../../cart/store/cartState.ts';
import { mayChangeCart } from '../../cart/store/salePhase.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { api, PATIENCE_MS } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { orderPath } from '../../service/queue/readIfThere.ts';
import { changeTicket } from '../../tables/screen/ticketInCart.ts';
import { askToDelete } from '../../tickets/voids/askToDelete.ts';
import { handleClearCart } from '../actions/cartOperations.ts';

/** Asks whether the ticket in the cart is to be deleted, unless somebody else has ordered on it meanwhile. */
async function deleteLoaded(ticket: OrderRecord): Promise<boolean> {
  const { t } = useLanguageStore.getState();
  const options = { timeout: PATIENCE_MS, onlyChecks: true };
  const now = await api.get<OrderRecord>(orderPath(ticket.id), options).catch(() => undefined);
  if (!now?.data || isAsLeftHere(now.data)) return askToDelete(ticket);
  showAlert(t('loaded_ticket_changed_title'), t('loaded_ticket_changed_msg'));
  return false;
}

/** A ticket from which the last piece is taken stays open at the service, though nobody here would see it any more. */
const emptiesTicket = (cart: CartState, quantity: number): boolean =>
  quantity <= 0 && cart.items.length === 1 && cartHolds(cart, 'ticket') && cart.loadedTicketItems.length > 0;

/** Staff set how many of a line there are. */
export function setLineQuantity(index: number, quantity: number): void {
  const cart = useCartStore.getState();
  // Nobody would think any more of a card that may have been charged for it.
  if (quantity <= 0 && cart.items.length === 1 && chargesLeftBehind().length) return void handleClearCart();
  const ticket = emptiesTicket(cart, quantity) && lastKnownTicket(cart.loadedTicketId);
  if (!ticket) cart.updateQuantity(index, quantity);
  else if (mayChangeCart() && !refusesCollectedMoney(cart)) void changeTicket(ticket.id, () => deleteLoaded(ticket));
}
