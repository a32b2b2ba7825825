import { useCartStore } from '../../cart/cartStore.ts';
import { mayBeBooked } from '../../cart/collected/triedBooking.ts';
import { isLoadedOrderLocked } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { readOrder } from '../../service/orders/readOrder.ts';
import { awaitSameOpening, usePaymentStore } from './paymentStore.ts';
import { giftCardSaleBlocked } from './saleGuard.ts';

/*
 * An order without ticket number, such as one of the web shop or the bill of a guest's card, is paid at what the service
 * says is left to pay.
 */

const TIMEOUT_MS = 5000;

/**
 * Asks what a loaded order costs now; without an answer it is paid at the amount loaded before. After a booking that may
 * have gone through it keeps its amount: the service would tell what is left after it, as if the guest had paid too much.
 */
export async function refreshLoadedOrder(timeout = TIMEOUT_MS): Promise<void> {
  if (mayBeBooked()) return;
  const cart = useCartStore.getState();
  if (!isLoadedOrderLocked(cart) || cart.chargedCard) return;
  const isSameOpening = awaitSameOpening();
  usePaymentStore.setState({ loadedRefreshState: 'pending' });
  const path = `/pos/orders/${encodeURIComponent(cart.loadedTicketId)}`;
  const order = await api.get<OrderRecord>(path, { timeout, onlyChecks: true }).then(
    ({ data }) => readOrder(data),
    () => null,
  );
  if (!isSameOpening()) return;
  if (order) useCartStore.getState().applyLoadedOrderRefresh(order);
  // Whoever tapped too early was told to wait.
  usePaymentStore.setState({ loadedRefreshState: order ? 'ok' : 'failed', errorText: '' });
}

/** True, and said, when another register has taken money for the loaded order since the dialog was opened. */
export async function loadedOrderChangedBlocked(timeout: number): Promise<boolean> {
  const { getSettleTotalCents } = useCartStore.getState();
  const isSameOpening = awaitSameOpening();
  const shownCents = getSettleTotalCents();
  await refreshLoadedOrder(timeout);
  if (!isSameOpening() || giftCardSaleBlocked()) return true;
  if (getSettleTotalCents() === shownCents) return false;
  const { t } = useLanguageStore.getState();
  showAlert(
    t('loaded_ticket_changed_title'),
    `${t('loaded_ticket_changed_msg')}\n\n${t('loaded_ticket_nothing_charged')}`,
  );
  return true;
}
