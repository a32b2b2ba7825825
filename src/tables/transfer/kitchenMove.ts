import { now, sleep } from '../../platform/clock.ts';
import { businessName, loadKitchenOrder, markTransferTargetPrinted } from '../../printing/kitchen/coursePrint.ts';
import { dueOf, noteDue, settleDue } from '../../printing/kitchen/dueLines.ts';
import { printForKitchen } from '../../printing/kitchen/kitchenBonRun.ts';
import { kitchenRun } from '../../printing/kitchen/kitchenRun.ts';
import { copyAsPrinted } from '../../printing/kitchen/printedCopy.ts';
import { getPrintedSnapshot, markItemsPrinted, markSplitPaidOff } from '../../printing/kitchen/printedLines.ts';
import { linesWithin, unprintedAgainst } from '../../printing/kitchen/printedUnits.ts';
import { holdOrderPrints, noteRemoteChange } from '../../printing/printMemories.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { serviceNow } from '../../service/serviceClock.ts';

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

const piecesOf = (lines: readonly OrderLine[] | null | undefined): number =>
  Object.values(aggregate(lines)).reduce((sum, pieces) => sum + pieces, 0);

/** Somebody has ordered more at the new table before this register could look there. */
async function hasNewDishes({ toOrderId, lines, since }: KitchenMove, order: OrderRecord): Promise<boolean> {
  const isOpenedByMove = Date.parse(order.createdAt ?? '') > since + serviceNow() - now() - CLOCK_STEP_MS;
  return isOpenedByMove && piecesOf(order.items) > piecesOf(lines) && !(await getPrintedSnapshot(toOrderId));
}

/** Their event came while the register had no record of the ticket. */
function printNewDishes(orderId: string): void {
  const release = holdOrderPrints(orderId);
  noteRemoteChange(orderId);
  release();
}

/** The service's clock is known to the second. */
const CLOCK_STEP_MS = 2000;
const READ_AGAIN_MS = 5000;

/** The receiving ticket, as soon as the service gives it. While the record lacks it, its dishes are news to the kitchen. */
async function readSurely(orderId: string): Promise<OrderRecord | null> {
  for (;;)
    try {
      return await loadKitchenOrder(orderId);
    } catch (error) {
      if (statusOf(error) === 404) return null;
      await sleep(READ_AGAIN_MS);
    }
}

/**
 * Lines have become part of another ticket: what the kitchen has of them it does not get again, and what it lacks prints
 * for the new table.
 */
export async function moveInKitchen(move: KitchenMove): Promise<void> {
  const { fromOrderId, toOrderId, lines, key, since } = move;
  // Outside the run: what is ordered at the old table meanwhile does not wait for it.
  const order = await readSurely(toOrderId);
  const readAt = now();
  if (!order) return;
  await kitchenRun(fromOrderId, async () => {
    const hasMore = await hasNewDishes(move, order);
    const moved = hasMore ? linesWithin(aggregate(lines), order.items) : order.items;
    const isByCourse = await markTransferTargetPrinted({
      sourceOrderId: fromOrderId,
      targetOrderId: toOrderId,
      targetOrder: { ...order, items: moved },
    });
    if (!isByCourse) await markItemsPrinted(toOrderId, moved, readAt);
    const due = await takeDueAlong(move);
    const units = Object.entries(aggregate(lines)).map(([unitKey, qty]) => ({ key: unitKey, qty }));
    await markSplitPaidOff(fromOrderId, units, { key, since, childOrderId: null });
    if (hasMore) printNewDishes(toOrderId);
    if (!due.length) return;
    const bon = { order: { ...order, items: due }, businessName: businessName(), dueKey: key };
    await kitchenRun(toOrderId, () => printForKitchen(bon));
  });
}
