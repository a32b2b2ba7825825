import { messageOf } from '../../platform/errorMessage.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { loadKitchenOrder } from './coursePrint.ts';
import { abandonedDue, moveDue } from './dueLines.ts';

/** Reads an order. What is due of it lies under its own id from then on, should the service have given it one since. */
export async function loadOwing(orderId: string): Promise<OrderRecord | null> {
  const order = await loadKitchenOrder(orderId);
  if (order) await moveDue(orderId, order.id);
  return order;
}

/**
 * The power may have gone before the register learned which order a save had opened. Whoever prints for an order has to know
 * what is due of it.
 */
export async function findOwingOrders(): Promise<void> {
  for (const [orderId, notes] of await abandonedDue())
    if (notes.some(({ key }) => key === orderId))
      await loadOwing(orderId).catch((error) => console.warn('[Küchenbon] Bestellung unbekannt:', messageOf(error)));
}
