import { sleep } from '../../platform/clock.ts';
import { businessName, loadKitchenOrder, markTransferTargetPrinted } from '../../printing/kitchen/coursePrint.ts';
import { heldLines } from '../../printing/kitchen/dueCopies.ts';
import { dueOf, isFromEarlierRun, noteDue, stillToPrint, takeOffDue } from '../../printing/kitchen/dueLines.ts';
import type { KitchenOrder } from '../../printing/kitchen/kitchenBonContent.ts';
import { printForKitchen } from '../../printing/kitchen/kitchenBonRun.ts';
import { kitchenRun } from '../../printing/kitchen/kitchenRun.ts';
import { neverCalled } from '../../printing/kitchen/loadedTicket.ts';
import { copyAsPrinted } from '../../printing/kitchen/printedCopy.ts';
import {
  getPrintedSnapshot,
  havePartsLeft,
  markItemsPrintedExcept,
  markSplitPaidOff,
} from '../../printing/kitchen/printedLines.ts';
import { linesWithin, unprintedAgainst } from '../../printing/kitchen/printedUnits.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';

export interface MovingLines {
  /** Named as the kitchen knows them. */
  lines: readonly OrderLine[];
  /** Those of them that the kitchen has not got yet, since nobody has called their course. */
  waiting: readonly OrderLine[];
}

/** The lines that are about to move. Ask before the move: later they are gone. Null for all. */
export async function linesToMove(ticket: OrderRecord, itemIds: readonly string[] | null): Promise<MovingLines> {
  const saved = await loadKitchenOrder(ticket.id).catch(() => null);
  const copy = await copyAsPrinted(saved ?? ticket, await getPrintedSnapshot(ticket.id), async () => ticket);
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

/** What the kitchen still has to get of the moved lines is due for their new ticket from here on. */
async function takeDueAlong({ fromOrderId, toOrderId, lines, waiting, key }: KitchenMove, order: OrderRecord) {
  const printed = await getPrintedSnapshot(fromOrderId);
  const lacking = unprintedAgainst(printed, lines);
  // What waits for its course goes on waiting there, unless it is the first one now: nobody would call that.
  let moving = unprintedAgainst(aggregate(await heldLines(order)), lines);
  let isCopy = false;
  const due: OrderLine[] = [];
  const take = (wanted: readonly OrderLine[]) => {
    const along = linesWithin(aggregate(moving), wanted);
    due.push(...along);
    moving = unprintedAgainst(aggregate(along), moving);
    return along.length > 0;
  };
  take(linesWithin(aggregate(lacking), waiting));
  const changes: (() => Promise<boolean>)[] = [];
  for (const note of await dueOf(fromOrderId)) {
    const gone = linesWithin(aggregate(lines), note.lines);
    if (!gone.length) continue;
    changes.push(() => takeOffDue(fromOrderId, note.key, gone));
    const isTaken = take(note.by === 'print' ? gone : linesWithin(aggregate(lacking), gone));
    isCopy ||= isTaken && isFromEarlierRun(fromOrderId, note);
  }
  // Without waiting in between: the disk never has them under neither ticket, nor under both.
  await Promise.all([
    due.length && noteDue(toOrderId, { key, by: 'print', lines: due }),
    ...changes.map((change) => change()),
  ]);
  return { due, isCopy };
}

/** What the kitchen's record of both tickets has to follow, within a run of the old one. Answers what is to be printed. */
async function noteMove(move: KitchenMove): Promise<KitchenOrder | undefined> {
  const { fromOrderId, toOrderId, lines, key, since } = move;
  const order = await loadKitchenOrder(toOrderId);
  // The last run of the register may have come as far as that.
  if (!order || (await havePartsLeft(fromOrderId, key))) return undefined;
  const isByCourse = await markTransferTargetPrinted({
    sourceOrderId: fromOrderId,
    targetOrderId: toOrderId,
    targetOrder: order,
  });
  if (!isByCourse) await markItemsPrintedExcept(toOrderId, order.items, await stillToPrint(toOrderId));
  const { due, isCopy } = await takeDueAlong(move, order);
  const units = Object.entries(aggregate(lines)).map(([unitKey, qty]) => ({ key: unitKey, qty }));
  await markSplitPaidOff(fromOrderId, units, { key, since, childOrderId: null });
  return due.length ? { ...order, items: due, reprintBon: isCopy } : undefined;
}

const TRY_AGAIN_MS = 3000;

/**
 * Lines have become part of another ticket: what the kitchen has of them it does not get again, and what it lacks prints
 * for the new table. The lines have moved whatever happens here, so this goes on until the service answers.
 */
export async function moveInKitchen(move: KitchenMove): Promise<void> {
  try {
    const order = await kitchenRun(move.fromOrderId, () => noteMove(move));
    // In a run of its own: guests who change places would wait for each other.
    if (order)
      await kitchenRun(move.toOrderId, () =>
        printForKitchen({ order, businessName: businessName(), dueKey: move.key }),
      );
  } catch (error) {
    if (statusOf(error) === 404) throw error;
    await sleep(TRY_AGAIN_MS);
    await moveInKitchen(move);
  }
}
