import {
  appointmentRefsOfCart,
  parkedAppointmentRefs,
  rememberParkedAppointments,
} from '../../cart/appointmentLinks.ts';
import { useCartStore } from '../../cart/cartStore.ts';
import { confirmCartDiscard } from '../../cart/collected/collectedMoneyDialogs.ts';
import { holdCartForBooking } from '../../cart/store/bookingHold.ts';
import type { CartStore } from '../../cart/store/cartActions.ts';
import { mayChangeCart } from '../../cart/store/cartHold.ts';
import { isLoadedOrderLocked } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { isQueuedAnswer, type QueuedAnswer } from '../../service/queue/queueableWrites.ts';
import { failureText } from '../../service/refusalText.ts';
import { handleDayCloseLockError } from '../../session/dayCloseGate.ts';
import { handleTableAccessError } from '../../session/serveRules.ts';
import { splitContract } from '../../shop/featuresStore.ts';
import { isVoucherSaleLine } from '../../shop/products/catalogue.ts';
import { isCardPaymentActive } from '../../terminals/terminalLock.ts';
import { confirmParkDespitePending, handleParkQueuedResponse } from '../../unsent/parkNotices.ts';
import { checkLoadedTicketFresh, LOADED_TICKET_CHECK_TIMEOUT_MS } from '../loadedTicketCheck.ts';
import { reportLoadedTicketCheck } from '../loadedTicketReport.ts';
import { saveTicket } from '../saveTicket.ts';
import { parkLinesOf } from './parkLines.ts';
import { printParkedTicket } from './parkPrint.ts';

interface ParkOptions {
  /** The open tab of a customer card that the ticket goes on. */
  customerCardTabId?: string;
  customerName?: string;
}

/** Why no ticket can hold this sale, as the keys of a title and a text. */
function refusalOf(cart: CartStore): [title: string, text: string] | undefined {
  if (isLoadedOrderLocked(cart)) return ['loaded_order_title', 'loaded_order_locked'];
  // On a ticket of its own the part would be open twice.
  if (cart.splitOriginalTicketId) return ['split_bill', 'ticket_merge_blocked_split'];
  if (cart.items.some(({ product }) => isVoucherSaleLine(product.id))) return ['voucher', 'giftcard_sale_no_park'];
  if (cart.voucherCode) return ['voucher', 'voucher_no_park'];
  if (cart.vPointsRedeem) return ['pay_vpoints', 'vpoints_no_park'];
  return undefined;
}

/** True, and said, when others have changed the ticket since it was loaded. */
async function isChangedElsewhere(cart: CartStore): Promise<boolean> {
  const { t } = useLanguageStore.getState();
  const checked = await checkLoadedTicketFresh({
    cart,
    moneyCollected: false,
    knownOffline: !useOfflineQueueStore.getState().isOnline,
    get: api.get,
    put: api.put,
    splitContract: splitContract(),
    timeoutMs: LOADED_TICKET_CHECK_TIMEOUT_MS,
  });
  const toast = (text: string) => showToast(text, { error: true });
  return reportLoadedTicketCheck(checked, 'park', { t, alert: showAlert, toast });
}

/** Saves the cart; undefined, and said, when it stays as it is. */
async function save(cart: CartStore, { customerCardTabId, customerName }: ParkOptions) {
  const { loadedTicketId } = cart;
  if (loadedTicketId && (await isChangedElsewhere(cart))) return undefined;
  const items = parkLinesOf(cart.items);
  const mayPark = await confirmParkDespitePending({
    orderId: loadedTicketId,
    tableNumber: cart.tableNumber || null,
    items,
  });
  return mayPark ? saveTicket(cart, items, { customerName, customerCardTabId, enforceTableAccess: true }) : undefined;
}

/** The next guest is waiting: the cart is free at once, and what is still to be done needs it no more. */
async function followPark(cart: CartStore, saved: OrderRecord | QueuedAnswer, options: ParkOptions): Promise<void> {
  const { loadedTicketId, loadedTicketNumber, loadedTicketItems } = cart;
  useCartStore.getState().clearCart();
  if (isQueuedAnswer(saved)) {
    handleParkQueuedResponse(saved, { reparkTicketNumber: loadedTicketNumber });
    return;
  }
  useOrdersStore.getState().addPosOrder(saved);
  rememberParkedAppointments(saved, appointmentRefsOfCart(cart.items, parkedAppointmentRefs(loadedTicketId)));
  const { t } = useLanguageStore.getState();
  const done = options.customerCardTabId
    ? `${t('cc_booked_to_card')}: ${options.customerName} · `
    : `${t('ticket_saved')}: `;
  showAlert(t('success'), done + (saved.ticketNumber ?? ''));
  await printParkedTicket(saved, loadedTicketId ? (loadedTicketItems ?? []) : null);
}

async function reportFailure(error: unknown, tableNumber: string): Promise<void> {
  const { t } = useLanguageStore.getState();
  if (handleTableAccessError(t, error, { tableNumber }, { cartKept: true })) return;
  if (await handleDayCloseLockError(error, 'park')) return;
  showAlert(t('error'), errorCodeOf(error) === 'card_tab_not_open' ? t('cc_err_not_found') : failureText(error));
}

/** Parks the cart as a ticket and says how it went. Until the service has answered nobody can change, pay or park it. */
export async function handleSaveAsTicket(options: ParkOptions = {}): Promise<void> {
  const cart = useCartStore.getState();
  const { t } = useLanguageStore.getState();
  if (!cart.items.length) return;
  if (isCardPaymentActive()) {
    showAlert(t('terminal_payment_running_title'), t('terminal_payment_running_message'));
    return;
  }
  if (!(await confirmCartDiscard(cart, 'park', { t, alert: showAlert })) || !mayChangeCart()) return;
  const refusal = refusalOf(cart);
  if (refusal) {
    showAlert(t(refusal[0]), t(refusal[1]));
    return;
  }
  holdCartForBooking(true, () => showToast(t('loading')));
  let saved: Awaited<ReturnType<typeof save>>;
  try {
    saved = await save(cart, options);
  } catch (error) {
    await reportFailure(error, cart.tableNumber);
  } finally {
    holdCartForBooking(false);
  }
  if (saved) await followPark(cart, saved, options);
}
