import { useCartStore } from '../../cart/cartStore.ts';
import { mayBeBooked } from '../../cart/collected/triedBooking.ts';
import { type CartState, isLoadedOrderLocked } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { isParkEntry } from '../../service/queue/ticketSaves.ts';
import { splitContract } from '../../shop/featuresStore.ts';
import {
  checkLoadedTicketFresh,
  freshCheckModeOf,
  LOADED_TICKET_CHECK_TIMEOUT_MS,
} from '../../tickets/loadedTicketCheck.ts';
import { reportLoadedTicketCheck, reportTicketVoucherNeedsConnection } from '../../tickets/loadedTicketReport.ts';
import { pendingChangeForTicket, showPendingChange } from '../../unsent/pendingChange.ts';
import { loadedOrderChangedBlocked } from './loadedOrder.ts';
import { awaitSameOpening, usePaymentStore } from './paymentStore.ts';

/** True, and said, when the service has refused what this register did to the ticket before, or has not heard of it. */
function hasPendingChange({ loadedTicketId: orderId, loadedTicketNumber: ticketNumber }: CartState): boolean {
  const { queue, failed } = useOfflineQueueStore.getState();
  // A save that waits is sent before the payment.
  const others = queue.filter((entry) => !isParkEntry(entry));
  const pending = pendingChangeForTicket(others, failed, { orderId, ticketNumber });
  if (pending) showPendingChange(pending);
  return !!pending;
}

/** True, and said, when the loaded ticket is no longer what the cart shows, so that its amount no longer holds. */
export async function loadedTicketChangedBlocked(action: 'pay'): Promise<boolean> {
  const cart = useCartStore.getState();
  const mode = freshCheckModeOf(cart);
  const moneyCollected = mayBeBooked() || usePaymentStore.getState().paidSplitLegs.some(({ isDeposit }) => !isDeposit);
  if (!mode)
    return isLoadedOrderLocked(cart) && !moneyCollected && loadedOrderChangedBlocked(LOADED_TICKET_CHECK_TIMEOUT_MS);
  if (mode === 'ticket' && hasPendingChange(cart)) return true;
  const { t } = useLanguageStore.getState();
  const knownOffline = !useOfflineQueueStore.getState().isOnline;
  const isSameOpening = awaitSameOpening();
  usePaymentStore.setState({ errorText: '', statusText: t('loaded_ticket_checking') });
  const checked = await checkLoadedTicketFresh({
    cart,
    moneyCollected,
    knownOffline,
    get: api.get,
    put: api.put,
    splitContract: splitContract(),
    timeoutMs: LOADED_TICKET_CHECK_TIMEOUT_MS,
  });
  usePaymentStore.setState({ statusText: '' });
  if (!isSameOpening()) {
    console.log('[Payment] Abgleich: Dialog während des Abrufs geschlossen — nichts gestartet');
    return true;
  }
  if (reportTicketVoucherNeedsConnection(checked, cart, knownOffline, { t, alert: showAlert })) return true;
  // It goes with the payment, as what was said of the same ticket when that began.
  const toast = (text: string) => showToast(text, { error: true, subject: 'loadedTicket' });
  return reportLoadedTicketCheck(checked, action, { t, alert: showAlert, toast });
}
