import { useCartStore } from '../../cart/cartStore.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { api } from '../../session/api.ts';
import { useFeaturesStore } from '../../session/featuresStore.ts';
import { useOfflineStore } from '../../session/offlineStore.ts';
import {
  checkLoadedTicketFresh,
  freshCheckModeOf,
  LOADED_TICKET_CHECK_TIMEOUT_MS,
} from '../../tickets/loadedTicketCheck.ts';
import { reportLoadedTicketCheck, reportTicketVoucherNeedsConnection } from '../../tickets/loadedTicketReport.ts';
import { awaitSameOpening, usePaymentStore } from './paymentStore.ts';

/** True, and said, when another device changed the loaded ticket, so that its amount no longer holds. */
export async function loadedTicketChangedBlocked(action: 'pay'): Promise<boolean> {
  const cart = useCartStore.getState();
  if (!freshCheckModeOf(cart)) return false;
  const { t } = useLanguageStore.getState();
  const knownOffline = !useOfflineStore.getState().isOnline;
  const isSameOpening = awaitSameOpening();
  usePaymentStore.setState({ errorText: '', statusText: t('loaded_ticket_checking') });
  const checked = await checkLoadedTicketFresh({
    cart,
    moneyCollected: usePaymentStore.getState().paidSplitLegs.some(({ isDeposit }) => !isDeposit),
    knownOffline,
    get: api.get,
    put: api.put,
    splitContract: useFeaturesStore.getState().features.splitUpdate,
    timeoutMs: LOADED_TICKET_CHECK_TIMEOUT_MS,
  });
  usePaymentStore.setState({ statusText: '' });
  if (!isSameOpening()) {
    console.log('[Payment] Abgleich: Dialog während des Abrufs geschlossen — nichts gestartet');
    return true;
  }
  const alert = (title: string, text: string) => showAlert(title, text);
  if (reportTicketVoucherNeedsConnection(checked, cart, knownOffline, { t, alert })) return true;
  return reportLoadedTicketCheck(checked, action, { t, alert, toast: (text) => showToast(text, true) });
}
