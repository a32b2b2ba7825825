import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';

/** What was read of orders that are listed without their lines. */
const read = new Map<string, { updatedAt: string | null | undefined; lines: readonly OrderLine[] | null }>();

const someOf = (lines: readonly OrderLine[] | null | undefined) => (lines?.length ? lines : null);

/**
 * What an order of the register holds; null when the service does not tell that of any. Rejects when it cannot be asked
 * now.
 */
export async function linesOf({ id, items, updatedAt }: OrderRecord): Promise<readonly OrderLine[] | null> {
  const listed = someOf(items);
  if (listed) return listed;
  const known = read.get(id);
  if (known && known.updatedAt === updatedAt) return known.lines;
  const whole = await useOrdersStore.getState().fetchOrderFull(id);
  const lines = someOf(whole?.items);
  read.set(id, { updatedAt, lines });
  return lines;
}
