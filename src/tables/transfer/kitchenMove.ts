import { now, sleep } from '../../platform/clock.ts';
import { markTransferTargetPrinted } from '../../printing/kitchen/coursePrint.ts';
import { heldLines, printDueAlong } from '../../printing/kitchen/dueCopies.ts';
import { dueOf, noteDue } from '../../printing/kitchen/dueLines.ts';
import { unitsOf } from '../../printing/kitchen/kitchenRecord.ts';
import { alongKey } from '../../printing/kitchen/kitchenRecords.ts';
import { kitchenRun, kitchenRunOfTwo } from '../../printing/kitchen/kitchenRun.ts';
import { neverCalled } from '../../printing/kitchen/loadedTicket.ts';
import { loadKitchenOrder } from '../../printing/kitchen/loadKitchenOrder.ts';
import { countOthersPrint, findOwingOrders } from '../../printing/kitchen/othersPrint.ts';
import { markSplitPaidOff } from '../../printing/kitchen/paidPart.ts';
import { getLackingLines, getPrintedSnapshot, havePartsLeft } from '../../printing/kitchen/printedLines.ts';
import { linesWithin, unprintedAgainst } from '../../printing/kitchen/printedUnits.ts';
import { holdOrderPrints, noteRemoteChange } from '../../printing/printMemories.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { serviceNow } from '../../service/serviceClock.ts';

export interface MovingLines {
  /** Named as the kitchen knows them. */
  lines: readonly OrderLine[];
  /** Those of them that the kitchen has not got yet, since nobody has called their course. */
  waiting: readonly OrderLine[];
}

/** The lines that are about to move. Ask before the move: later they are gone. Null for all. */
export async function linesToMove(ticket: OrderRecord, itemIds: readonly string[] | null): Promise<MovingLines> {
  const copy = (await loadKitchenOrder(ticket.id).catch(() => null)) ?? ticket;
  const isMoving = ({ id }: OrderLine) => !itemIds || (!!id && itemIds.includes(id));
  return { lines: (copy.items ?? []).filter(isMoving), waiting: (await neverCalled(copy)).filter(isMoving) };
}

interface KitchenMove extends MovingLines {
  fromOrderId: string;
  toOrderId: string;
  /** Of the request that moved them. */
  key: string;
  /** When it was first sent. */
  since: number;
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
  const { fromOrderId, toOrderId, lines, waiting, key, since } = move;
  // Outside the run: what is ordered at the old table meanwhile does not wait for it.
  const order = await readSurely(toOrderId);
  const readAt = now();
  if (!order) return;
  const hasMore = await hasNewDishes(move, order);
  const moved = hasMore ? linesWithin(aggregate(lines), order.items) : order.items;
  await kitchenRunOfTwo(fromOrderId, toOrderId, async (source, target) => {
    // The last run of the register may have come as far as that.
    if (await havePartsLeft(fromOrderId, key)) return;
    // What is due of them goes along, also where it still lies under the write that brought it.
    await findOwingOrders(source, lines);
    // What waits for its course goes on waiting there, unless it is the first one now: nobody would call that.
    const lacking = linesWithin(aggregate(await getLackingLines(source, lines)), waiting);
    const setFree = unprintedAgainst(aggregate(await heldLines(order)), lacking);
    // Without waiting in between: the disk never has them under neither ticket, nor under both.
    await Promise.all([
      setFree.length && noteDue(target, { key: alongKey(key), by: 'print', lines: setFree }),
      markSplitPaidOff(source, unitsOf(lines), { key, since, childOrderId: target, haveMoved: true }),
    ]);
    const isByCourse = await markTransferTargetPrinted(target, { ...order, items: moved }, readAt);
    if (!isByCourse) await countOthersPrint(target, moved, [], readAt);
  });
  if (hasMore) printNewDishes(toOrderId);
  // Behind that run: what is ordered at the old table does not wait for this bon.
  if ((await dueOf(toOrderId)).some((note) => note.key === alongKey(key)))
    await kitchenRun(toOrderId, (run) => printDueAlong({ ...order, run }, key));
}
