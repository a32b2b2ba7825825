import { useCartStore } from '../../cart/cartStore.ts';
import { orphanCollectedLegs } from '../../cart/collected/collectedMoney.ts';
import { mayOpenTicket } from '../../cart/loaded/mayOpenTicket.ts';
import { replaceCart } from '../../cart/loaded/replaceCart.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { orderSettleBlockReason, settleBlockMessageKey } from '../../service/orders/payable.ts';
import { readOrder } from '../../service/orders/readOrder.ts';
import { findServeBlock } from '../../session/serveCheck.ts';
import { alertServedByOther } from '../../session/serveRules.ts';

/** Brings an order from the orders screen or the kitchen display into the cart, to be paid there. */

/** Who waits for the order. */
export interface RegisterWay {
  /** No longer once the screen or dialog has closed in which it was asked for. */
  isAwaited: () => boolean;
  toCheckout: () => void;
}

let running: RegisterWay | undefined;

/** One load at a time, unless nobody waits for the earlier one any more. */
async function alone(way: RegisterWay, load: () => Promise<void>): Promise<void> {
  if (running?.isAwaited()) return;
  running = way;
  try {
    await load();
  } finally {
    if (running === way) running = undefined;
  }
}

/** True, and said, when an order without a ticket may not be charged here. */
function refusesToSettle(order: OrderRecord): boolean {
  const reason = order.ticketNumber ? null : orderSettleBlockReason(order);
  if (!reason) return false;
  const { t } = useLanguageStore.getState();
  showAlert(t('loaded_order_title'), t(settleBlockMessageKey(reason)));
  return true;
}

/** From the details of an order. Without an answer of the service, what they show is loaded. */
export const loadShownOrder = (shown: OrderRecord, way: RegisterWay, close: () => void): Promise<void> =>
  alone(way, async () => {
    const block = await findServeBlock(shown);
    if (block) return alertServedByOther(useLanguageStore.getState().t, block);
    const { fetchOrderFull, updateOrder } = useOrdersStore.getState();
    const fresh = await fetchOrderFull(shown.id).catch(() => null);
    if (!way.isAwaited()) return;
    const order = fresh ?? shown;
    if (refusesToSettle(order)) {
      if (fresh) updateOrder(fresh);
      close();
      return;
    }
    if (!(await mayOpenTicket(order)) || !(await replaceCart(order, way.isAwaited))) return;
    close();
    way.toCheckout();
  });

/** From the kitchen display, which has too little of the order to load it without the service. */
export const loadToRegister = (orderId: string, way: RegisterWay): Promise<void> =>
  alone(way, async () => {
    const { language, t } = useLanguageStore.getState();
    try {
      const { data } = await api.get<OrderRecord>(`/pos/orders/${encodeURIComponent(orderId)}?lang=${language}`);
      if (!way.isAwaited()) return;
      const order = readOrder(data);
      if (order?.id !== orderId) throw new Error('the answer is another order');
      // Money that waits in the cart may be the order's own payment, whose answer got lost.
      if (orphanCollectedLegs(useCartStore.getState()) && refusesToSettle(order)) return;
      if ((await mayOpenTicket(order)) && (await replaceCart(order, way.isAwaited))) way.toCheckout();
    } catch (error) {
      console.warn('Failed to load the order into the cart:', error);
      if (way.isAwaited()) showToast(t('order_load_failed'));
    }
  });
