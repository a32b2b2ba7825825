import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { isOpenParkedTicket } from './courseBons.ts';
import { businessName, firedCoursesFor, isCoursePrintEffective, printKitchenAgain } from './coursePrint.ts';
import { selectPrintableItems } from './courseRules.ts';
import { type DueNote, dueIsKnown, dueOf, isFromEarlierRun, settleDue } from './dueLines.ts';
import { printForKitchen } from './kitchenBonRun.ts';
import { getPrintedSnapshot, markSubsetPrinted } from './printedLines.ts';
import { linesWithin, unprintedAgainst } from './printedUnits.ts';

/** The lines of a note that the order still has and the kitchen does not. */
export async function openDueLines(order: OrderRecord, { by, lines }: DueNote): Promise<OrderLine[]> {
  const ordered = aggregate(order.items);
  // After a failed print the snapshot counts them as printed, so that no other run prints them beside the alert.
  if (by === 'print') return linesWithin(ordered, lines);
  return linesWithin(aggregate(unprintedAgainst(await getPrintedSnapshot(order.id), order.items)), lines);
}

async function printCopy(order: OrderRecord, { key, by }: DueNote, lines: readonly OrderLine[]): Promise<void> {
  const copy = { ...order, reprintBon: true };
  if (isCoursePrintEffective(order.items)) return printKitchenAgain(copy, lines, key);
  // Who saved the rest has printed it, but for what else is due; of an order that prints by itself it is still to come.
  const due = (await dueOf(order.id)).flatMap((note) => note.lines);
  const others = by === 'auto' ? [] : unprintedAgainst(aggregate(due), order.items);
  await printForKitchen({
    order: { ...copy, items: [...lines] },
    businessName: businessName(),
    dueKey: key,
    record: () => markSubsetPrinted(order.id, lines, order.items, others),
  });
}

/**
 * Prints what is due of an order under these keys, marked as a copy since it may have come out before. Within a run;
 * without keys, what was due before the register started.
 */
export async function printDueCopies(order: OrderRecord, keys?: readonly string[]): Promise<void> {
  await dueIsKnown();
  for (const note of await dueOf(order.id)) {
    if (keys ? !keys.includes(note.key) : note.isClosed || !isFromEarlierRun(order.id, note)) continue;
    const open = await openDueLines(order, note);
    const fired = isOpenParkedTicket(order) ? await firedCoursesFor(order, open) : null;
    const lines = fired && isCoursePrintEffective(order.items) ? selectPrintableItems(open, fired, order.items) : open;
    if (lines.length) await printCopy(order, note, lines);
    else await settleDue(order.id, note.key);
  }
}
