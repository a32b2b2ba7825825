import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { isOpenParkedTicket } from './courseBons.ts';
import { businessName, firedCoursesFor, isCoursePrintEffective, printKitchenAgain } from './coursePrint.ts';
import { heldItems } from './courseRules.ts';
import { type DueNote, dueIsKnown, dueOf, isFromEarlierRun, settleDue } from './dueLines.ts';
import { printForKitchen } from './kitchenBonRun.ts';
import type { InRun } from './kitchenRun.ts';
import { neverCalled } from './loadedTicket.ts';
import { findOwingOrders, uncountDue } from './owingOrders.ts';
import { getPrintedSnapshot, markSubsetPrinted, recordIsKnown } from './printedLines.ts';
import { linesWithin, unprintedAgainst } from './printedUnits.ts';

/** The lines of an open ticket that wait for their course; none where nobody knows. */
export async function heldLines(order: OrderRecord): Promise<OrderLine[]> {
  if (!isOpenParkedTicket(order) || !isCoursePrintEffective(order.items)) return [];
  const fired = await firedCoursesFor(order, order.items);
  return fired ? heldItems(order.items, fired, order.items) : [];
}

/** The lines of a note that the order still has, and that the kitchen lacks and does not wait for. */
export async function openDueLines(
  order: OrderRecord,
  { by, lines, countedOn, isSent }: DueNote,
): Promise<OrderLine[]> {
  // After a failed print the record counts them as printed, so that no other run prints them beside the alert.
  const isCounted = by === 'print' || countedOn?.includes(order.id);
  const lacking = isCounted ? order.items : unprintedAgainst(await getPrintedSnapshot(order.id), order.items);
  const open = linesWithin(aggregate(lacking), lines);
  return open.length && !isSent ? unprintedAgainst(aggregate(await heldLines(order)), open) : open;
}

/**
 * What others have printed of the order, should this register have printed nothing of it yet: who saved the rest has done
 * so, but for what is due here or waits for its course. Of an order that prints by itself all is still to come.
 */
async function printedByOthers(order: InRun<OrderRecord>, { by }: DueNote): Promise<OrderLine[]> {
  if (by === 'auto' || (await getPrintedSnapshot(order.id))) return [];
  await findOwingOrders(order.run);
  const due = (await dueOf(order.id)).flatMap((note) => note.lines);
  const waiting = isOpenParkedTicket(order) ? await neverCalled(order) : [];
  return unprintedAgainst(aggregate([...due, ...waiting]), order.items);
}

async function printCopy(order: InRun<OrderRecord>, note: DueNote, lines: readonly OrderLine[]): Promise<void> {
  const copy = { ...order, reprintBon: true };
  const before = await printedByOthers(order, note);
  if (isCoursePrintEffective(order.items)) return printKitchenAgain(copy, lines, before, note.key);
  await printForKitchen({
    order: { ...copy, items: [...lines] },
    businessName: businessName(),
    dueKey: note.key,
    record: () => markSubsetPrinted(order.run, lines, order.items, before),
  });
}

/**
 * Prints what is due of an order under these keys, marked as a copy since it may have come out before; without keys, what was due before the register started.
 */
export async function printDueCopies(order: InRun<OrderRecord>, keys?: readonly string[]): Promise<void> {
  await Promise.all([dueIsKnown(), recordIsKnown()]);
  await uncountDue(order.run);
  for (const note of await dueOf(order.id)) {
    if (keys ? !keys.includes(note.key) : note.isClosed || !isFromEarlierRun(order.id, note)) continue;
    const lines = await openDueLines(order, note);
    if (lines.length) await printCopy(order, note, lines);
    else await settleDue(order.id, note.key);
  }
}
