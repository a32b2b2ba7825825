import { messageOf } from '../../platform/errorMessage.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { getPrintedSnapshot } from './printedLines.ts';
import type { LineCounts } from './printedUnits.ts';

/** How many of the units the order names otherwise, or no longer has. */
function unitsMissing(units: LineCounts, { items }: OrderRecord): number {
  const ordered = aggregate(items);
  return Object.entries(units).reduce((sum, [key, count]) => sum + Math.max(0, count - (ordered[key] ?? 0)), 0);
}

/**
 * The service names dishes in the language that it is asked in, and what was printed is known by its name. So an order in
 * which something printed seems to be missing is read in the other way too; the copy in which more of it is found tells
 * what is really new.
 */
export async function copyAsPrinted(
  order: OrderRecord,
  readOther: () => Promise<OrderRecord | null>,
): Promise<OrderRecord> {
  const printed = await getPrintedSnapshot(order.id);
  const missing = unitsMissing(printed ?? {}, order);
  if (!printed || !missing) return order;
  const other = await readOther().catch((error) => {
    console.warn(`[coursePrint] Bestellung ${order.id}: in der anderen Sprache nicht ladbar:`, messageOf(error));
    return null;
  });
  return other?.id && unitsMissing(printed, other) < missing ? other : order;
}
