import { namesNumber } from '../../cart/appointmentLinks.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { lineGrossCents } from '../../service/orders/lineGross.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';

/** What was read of orders that are listed without their lines. */
const read = new Map<string, { updatedAt: string | null | undefined; lines: readonly OrderLine[] }>();

/** What an order of the register holds. Rejects when the service cannot be asked now. */
export async function linesOf({ id, items, updatedAt }: OrderRecord): Promise<readonly OrderLine[]> {
  if (items?.length) return items;
  const known = read.get(id);
  if (known && known.updatedAt === updatedAt) return known.lines;
  const lines = (await useOrdersStore.getState().fetchOrderFull(id))?.items ?? [];
  read.set(id, { updatedAt, lines });
  return lines;
}

/** What a job has brought in with its sale, as far as the register knows. That may hold other goods too. */
export async function soldCents(orderId: string | null | undefined, number: string): Promise<number | null> {
  const order = useOrdersStore.getState().posOrders.find(({ id }) => id === orderId);
  if (!orderId || !order) return null;
  const lines = await linesOf(order).catch((error): OrderLine[] => {
    console.warn('[Verknüpfung] Verkauf nicht lesbar:', messageOf(error));
    return [];
  });
  const own = lines.filter(({ productName }) => namesNumber(productName, number));
  if (!own.length) return order.totalGrossCents ?? order.totalCents ?? null;
  return own.reduce((sum, line) => sum + lineGrossCents(line), 0);
}
