import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { isWaiting, useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { isOpenParkedTicket } from './courseBons.ts';
import { businessName, firedCoursesFor, isCoursePrintEffective, printSomeItems } from './coursePrint.ts';
import { heldItems } from './courseRules.ts';
import { dueOf, isFromEarlierRun, settleDue } from './dueLines.ts';
import type { KitchenOrder } from './kitchenBonContent.ts';
import { printForKitchen } from './kitchenBonRun.ts';
import { type DueNote, withLeft } from './kitchenRecord.ts';
import { alongKey, changeRecord, recordOf, recordsAreKnown } from './kitchenRecords.ts';
import type { InRun } from './kitchenRun.ts';
import { neverCalled } from './loadedTicket.ts';
import { countOthersPrint, isPrintedHere } from './othersPrint.ts';
import { computeUnprintedItems, markSubsetPrinted } from './printedLines.ts';
import { linesWithin, unprintedAgainst } from './printedUnits.ts';

/** The lines of an open ticket that wait for their course; none where nobody knows. */
export async function heldLines(order: OrderRecord): Promise<OrderLine[]> {
  if (!isOpenParkedTicket(order) || !isCoursePrintEffective(order.items)) return [];
  const fired = await firedCoursesFor(order, order.items);
  return fired ? heldItems(order.items, fired, order.items) : [];
}

/** The lines of a note that the order still has, and that the kitchen lacks and does not wait for. */
export async function openDueLines(order: OrderRecord, { by, lines }: DueNote): Promise<OrderLine[]> {
  if (by === 'left') return [];
  if (by === 'print') return linesWithin(aggregate(order.items), lines);
  const open = linesWithin(aggregate(await computeUnprintedItems(order.id, order.items)), lines);
  return open.length ? unprintedAgainst(aggregate(await heldLines(order)), open) : open;
}

/** Prints some lines of an order on a bon of their own. */
export async function printSome(
  order: InRun<KitchenOrder>,
  lines: readonly OrderLine[],
  dueKey: string,
): Promise<void> {
  if (isCoursePrintEffective(order.items)) return printSomeItems(order, lines, dueKey);
  await printForKitchen({
    order: { ...order, items: [...lines] },
    businessName: businessName(),
    dueKey,
    record: (printed) => markSubsetPrinted(order.run, printed, order.items),
  });
}

async function printCopy(order: InRun<OrderRecord>, { key, by }: DueNote, lines: readonly OrderLine[]): Promise<void> {
  // Of an order that prints by itself all is still to come.
  if (by !== 'auto' && !recordOf(order.run).printed && !(await isPrintedHere(order)))
    await countOthersPrint(order.run, order.items, isOpenParkedTicket(order) ? await neverCalled(order) : []);
  await printSome({ ...order, reprintBon: true }, lines, key);
}

/**
 * Prints what is due of an order under these keys, marked as a copy since it may have come out before; without keys, what was due before the register started.
 */
export async function printDueCopies(order: InRun<OrderRecord>, keys?: readonly string[]): Promise<void> {
  await recordsAreKnown();
  await useOfflineQueueStore.getState().load();
  for (const note of await dueOf(order.run)) {
    if (keys ? !keys.includes(note.key) : note.by === 'closed' || !isFromEarlierRun(order.run, note)) continue;
    if (note.by === 'left') continue;
    if (!isWaiting(note.key)) await changeRecord(order.run, (record) => withLeft(record, note.key, order.items));
    const lines = await openDueLines(order, note);
    if (lines.length) await printCopy(order, note, lines);
    // What brings them may still be on its way, or have arrived since the order was read: a payment sets the later courses free.
    else if (!isWaiting(note.key) && !(note.by === 'sale' && isOpenParkedTicket(order)))
      await settleDue(order.run, note.key);
  }
}

/** Prints what was due of lines when they came to an order from another one. */
export async function printDueAlong(order: InRun<KitchenOrder>, partKey: string | null): Promise<void> {
  const dueKey = alongKey(partKey);
  const note = (await dueOf(order.run)).find(({ key }) => key === dueKey);
  if (!note) return;
  const lines = unprintedAgainst(aggregate(await heldLines(order)), note.lines);
  if (!lines.length) return void (await settleDue(order.run, dueKey));
  await printForKitchen({
    order: { ...order, items: lines, reprintBon: isFromEarlierRun(order.run, note) },
    businessName: businessName(),
    dueKey,
    record: (printed) => markSubsetPrinted(order.run, printed, order.items),
  });
}
