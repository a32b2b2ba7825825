import { api, PATIENCE_MS } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { readOrder, readOrders } from '../../service/orders/readOrder.ts';

/** An order as the service has it. A guest or a cook is waiting. */
export async function loadKitchenOrder(orderId: string): Promise<OrderRecord | null> {
  const path = `/pos/orders/${encodeURIComponent(orderId)}`;
  const { data } = await api.get<OrderRecord | null>(path, { timeout: PATIENCE_MS });
  return readOrder(data) ?? null;
}

/** The open tickets of all registers, and what was paid lately. */
export async function loadTickets(): Promise<OrderRecord[]> {
  const lists = await Promise.all(['bon', 'done'].map((tab) => api.get('/pos/tickets', { params: { tab } })));
  return lists.flatMap(({ data }) => readOrders(data));
}
