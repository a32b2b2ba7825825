import { businessName, loadKitchenOrder, markTransferTargetPrinted } from '../../printing/kitchen/coursePrint.ts';
import { dueOf, noteDue, settleDue } from '../../printing/kitchen/dueLines.ts';
import { printForKitchen } from '../../printing/kitchen/kitchenBonRun.ts';
import { kitchenRun } from '../../printing/kitchen/kitchenRun.ts';
import { copyAsPrinted } from '../../printing/kitchen/printedCopy.ts';
import { getPrintedSnapshot, markItemsPrinted, markSplitPaidOff } from '../../printing/kitchen/printedLines.ts';
import { linesWithin, unprintedAgainst } from '../../printing/kitchen/printedUnits.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';

/** The lines that are about to move, named as the kitchen knows them. Ask before the move: later they are gone. Null for all. */
export async function linesToMove(ticket: OrderRecord, itemIds: readonly string[] | null): Promise<OrderLine[]> {
  const saved = await loadKitchenOrder(ticket.id).catch(() => null);
  const copy = await copyAsPrinted(saved ?? ticket, await getPrintedSnapshot(ticket.id), async () => ticket);
  return (copy.items ?? []).filter(({ id }) => !itemIds || (id && itemIds.includes(id)));
}

interface KitchenMove {
  fromOrderId: string;
  toOrderId: string;
  lines: readonly OrderLine[];
  /** Of the request that moved them. */
  key: string;
  /** When it was first sent. */
  since: number;
}

/** What the kitchen still has to get of the moved lines is due for their new ticket from here on. */
async function takeDueAlong({ fromOrderId, toOrderId, lines, key }: KitchenMove): Promise<OrderLine[]> {
  let moving = aggregate(lines);
  const due: OrderLine[] = [];
  const changes: (() => Promise<boolean>)[] = [];
  for (const note of await dueOf(fromOrderId)) {
    const along = linesWithin(moving, note.lines);
    if (!along.length) continue;
    due.push(...along);
    moving = aggregate(unprintedAgainst(aggregate(due), lines));
    changes.push(() => settleDue(fromOrderId, note.key, unprintedAgainst(aggregate(along), note.lines)));
  }
  // Without waiting in between: the disk never has them under neither ticket, nor under both.
  if (due.length)
    await Promise.all([noteDue(toOrderId, { key, by: 'print', lines: due }), ...changes.map((change) => change())]);
  return due;
}

/**
 * Lines have become part of another ticket: what the kitchen has of them it does not get again, and what it lacks prints
 * for the new table.
 */
export const moveInKitchen = (move: KitchenMove): Promise<void> =>
  kitchenRun(move.fromOrderId, async () => {
    const { fromOrderId, toOrderId, lines, key, since } = move;
    const order = await loadKitchenOrder(toOrderId);
    if (!order) return;
    const isByCourse = await markTransferTargetPrinted({
      sourceOrderId: fromOrderId,
      targetOrderId: toOrderId,
      targetOrder: order,
    });
    if (!isByCourse) await markItemsPrinted(toOrderId, order.items);
    const due = await takeDueAlong(move);
    const units = Object.entries(aggregate(lines)).map(([unitKey, qty]) => ({ key: unitKey, qty }));
    await markSplitPaidOff(fromOrderId, units, { key, since, childOrderId: null });
    if (!due.length) return;
    const bon = { order: { ...order, items: due }, businessName: businessName(), dueKey: key };
    await kitchenRun(toOrderId, () => printForKitchen(bon));
  });
