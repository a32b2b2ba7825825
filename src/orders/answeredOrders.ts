import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { useOrdersStore } from '../service/orders/ordersStore.ts';
import { useAnswerStore } from './actions/answerOrder.ts';
import { classifyOrderStatus } from './actions/orderAction.ts';
import { isOrderUncertain } from './actions/uncertainOrders.ts';

/** What a customer cancelled has a popup of its own, which takes the order's place. */
const isCustomers = ({ cancelledBy }: OrderRecord): boolean => cancelledBy?.trim().toLowerCase() === 'customer';

const isAnswered = (order: OrderRecord): boolean => {
  const state = classifyOrderStatus('accept', order.status);
  return state === 'done' || (state === 'other' && !isCustomers(order));
};

/**
 * Takes out of the popup what staff have answered elsewhere, or this register would accept and print it once more. What is
 * being answered here, or may have been, stays until that is clear.
 */
export function leaveAnsweredOrders(orders: readonly OrderRecord[]): void {
  const { pendingOverlay, overlayQueue, removeOverlayOrder } = useOrdersStore.getState();
  if (!pendingOverlay) return;
  const waiting = new Set([pendingOverlay, ...overlayQueue].map(({ id }) => id));
  const { answering } = useAnswerStore.getState();
  for (const order of orders)
    if (waiting.has(order.id) && isAnswered(order) && order.id !== answering?.orderId && !isOrderUncertain(order.id))
      removeOverlayOrder(order.id);
}
