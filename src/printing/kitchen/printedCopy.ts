import { messageOf } from '../../platform/errorMessage.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { type LineCounts, unprintedAgainst } from './printedUnits.ts';

const openUnits = (printed: LineCounts, { items }: OrderRecord): number =>
  unprintedAgainst(printed, items).reduce((sum, { quantity }) => sum + (quantity || 1), 0);

/**
 * The service names dishes in the language that it is asked in, and what was printed is known by its name. So an order
 * that seems to hold something new is read in the other way too; the copy in which less is new tells the truth.
 */
export async function copyAsPrinted(
  order: OrderRecord,
  printed: LineCounts | null,
  readOther: () => Promise<OrderRecord | null>,
): Promise<OrderRecord> {
  if (!printed || !Object.keys(printed).length || !openUnits(printed, order)) return order;
  const other = await readOther().catch((error) => {
    console.warn(
      `[coursePrint] Bestellung ${order.id}: Laden in der anderen Sprache fehlgeschlagen:`,
      messageOf(error),
    );
    return null;
  });
  return other?.id && openUnits(printed, other) < openUnits(printed, order) ? other : order;
}
