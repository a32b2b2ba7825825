import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { nextStatus, type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { isPaidInShop } from '../../service/orders/payable.ts';
import { oneAtATime } from '../actions/oneAtATime.ts';
import { runOrderAction } from '../actions/orderAction.ts';
import { clearOrderUncertain, isOrderUncertain, markOrderUncertain } from '../actions/uncertainOrders.ts';
import { acceptsViaOrderPopup } from '../orderPopupRules.ts';
import { mergeOrders } from './orderLists.ts';
import type { OrdersVisit } from './ordersVisit.ts';

/** What moves an order on from the orders screen, or turns it down. */

/** Orders of the online shop are accepted only in the popup, which asks how long they take. True when it has them now. */
function givenToPopup(order: OrderRecord, visit: OrdersVisit): boolean {
  if (!acceptsViaOrderPopup(order)) return false;
  visit.select(null);
  useOrdersStore.getState().showOverlay(order);
  return true;
}

export async function acceptOrder(order: OrderRecord, visit: OrdersVisit): Promise<void> {
  if (givenToPopup(order, visit)) return;
  await oneAtATime(order.id, () =>
    // The next load of the lists shows what became of it.
    useOrdersStore
      .getState()
      .updateOrderStatus(order.id, 'CONFIRMED')
      .catch(() => {}),
  );
}

/** The order as the lists have it by now, if others have moved it on or cancelled it since it was tapped. */
function movedOn({ id, status }: OrderRecord): OrderRecord | undefined {
  const { onlineOrders, qrOrders, posOrders } = useOrdersStore.getState();
  const listed = mergeOrders(onlineOrders, qrOrders, posOrders).find((order) => order.id === id);
  return listed?.status === status ? undefined : listed;
}

/** Moves the order of the details one step on. Where others were faster, it shows that instead of undoing it. */
export async function advanceOrder(order: OrderRecord, visit: OrdersVisit): Promise<void> {
  const newer = movedOn(order);
  if (newer) return visit.select(newer);
  const status = nextStatus(order.status ?? '');
  if (!status || (status === 'CONFIRMED' && givenToPopup(order, visit))) return;
  await oneAtATime(order.id, async () => {
    try {
      const answered = await useOrdersStore.getState().updateOrderStatus(order.id, status);
      if (visit.shows(order.id)) visit.select({ ...order, status, ...answered });
    } catch {
      // The details stay as they were.
    }
  });
}

export function rejectOrder(order: OrderRecord): void {
  const { t } = useLanguageStore.getState();
  if (isPaidInShop(order)) {
    showAlert(t('error'), t('void_paid_use_refund'));
    return;
  }
  showAlert(
    t('order_cancel_confirm_title'),
    t('order_cancel_confirm_message', { orderNo: orderDisplayNumber(order) }),
    [
      { label: t('back'), kind: 'cancel' },
      {
        label: t('order_void_now'),
        kind: 'destructive',
        onPress: () => void oneAtATime(order.id, () => reject(order)),
      },
    ],
  );
}

async function reject(order: OrderRecord): Promise<void> {
  const { t } = useLanguageStore.getState();
  const { updateOrderStatus, fetchOrderStatus } = useOrdersStore.getState();
  const { id } = order;
  const { kind } = await runOrderAction(
    'reject',
    {
      send: () => updateOrderStatus(id, 'CANCELLED'),
      fetchStatus: () => fetchOrderStatus(id),
      log: (message, details) => console.warn('[Bestellung ablehnen]', id, message, details),
    },
    { verifyFirst: isOrderUncertain(id) || !!movedOn(order) },
  );
  if (kind === 'done' || kind === 'changed') clearOrderUncertain(id);
  if (kind === 'done') return;
  if (kind === 'changed') {
    showAlert(t('error'), t('order_already_accepted', { orderNo: orderDisplayNumber(order) }));
    return;
  }
  if (kind === 'uncertain') markOrderUncertain(id, 'reject');
  showAlert(t('error'), t(kind === 'uncertain' ? 'order_reject_unknown' : 'order_reject_failed'), [
    { label: t('order_action_later'), kind: 'cancel' },
    { label: t('order_action_retry'), onPress: () => void oneAtATime(id, () => reject(order)) },
  ]);
}
