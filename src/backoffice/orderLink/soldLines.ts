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
