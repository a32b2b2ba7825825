import { errorCodeOf } from '../service/apiFailure.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';

/** Orders from the online shop. An order without a source is one. */
export function isPopupOnlineOrder(order: OrderRecord | null | undefined): boolean {
  if (!order) return false;
  const source = (order.source || 'WEB').toUpperCase();
  return !source.startsWith('POS') && source !== 'QR' && source !== 'KIOSK';
}

/** Such an order is accepted only in the incoming-order popup. */
export const acceptsViaOrderPopup = (order: OrderRecord | null | undefined): boolean =>
  order?.status === 'SUBMITTED' && isPopupOnlineOrder(order);

export const acceptFailedMessageKey = (error: unknown): string =>
  errorCodeOf(error) === 'card_order_not_paid' ? 'order_accept_card_not_paid' : 'order_accept_failed';

/** Whether accepting first asks how long the kitchen needs. */
export const asksPrepTime = (isFood: boolean, isScheduled: boolean): boolean => isFood && !isScheduled;
