import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { readOrder, readOrders } from '../../service/orders/readOrder.ts';

/** An order as the service has it, with its dishes named as they were saved. */
export async function loadKitchenOrder(orderId: string): Promise<OrderRecord | null> {
  const { data } = await api.get<OrderRecord | null>(`/pos/orders/${encodeURIComponent(orderId)}`);
  return readOrder(data) ?? null;
}

/** The open tickets of all registers, and what was paid lately. */
export async function loadTickets(): Promise<OrderRecord[]> {
  const lists = await Promise.all(['bon', 'done'].map((tab) => api.get('/pos/tickets', { params: { tab } })));
  return lists.flatMap(({ data }) => readOrders(data));
}
