import { type Fields, fieldsOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';

/**
 * Cancels an order at the service, and takes it off the lists here. An order is cancelled once, so its key is always the
 * same: after an answer that got lost, the next try gets it.
 */
export async function voidOrder(orderId: string, body?: object): Promise<Fields> {
  const headers = { 'Idempotency-Key': `void-${orderId}` };
  const { data } = await api.put(`/pos/orders/${orderId}/void`, body, { headers });
  useOrdersStore.getState().removePosOrder(orderId);
  return fieldsOf(data);
}
