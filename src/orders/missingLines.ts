import { isOpenParkedTicket } from '../printing/kitchen/courseBons.ts';
import {
  businessName,
  firedCoursesFor,
  isCoursePrintEffective,
  printKitchenPerCourse,
} from '../printing/kitchen/coursePrint.ts';
import { selectPrintableItems } from '../printing/kitchen/courseRules.ts';
import { printDueCopies } from '../printing/kitchen/dueCopies.ts';
import { noteDue } from '../printing/kitchen/dueLines.ts';
import { type KitchenPrint, printForKitchen } from '../printing/kitchen/kitchenBonRun.ts';
import { getPrintedSnapshot, markItemsPrinted } from '../printing/kitchen/printedLines.ts';
import { unprintedAgainst } from '../printing/kitchen/printedUnits.ts';
import type { OrderLine, OrderRecord } from '../service/orders/orderRecord.ts';

interface Missing {
  candidates: OrderLine[];
  followUp: boolean;
  readAt: number;
  dueKey: string;
}

/** Of a parked ticket the later courses wait until they are called. Once it is paid, nobody can call them any more. */
async function printByCourse(order: OrderRecord, { candidates, ...print }: Missing): Promise<boolean> {
  const mode = isOpenParkedTicket(order) ? 'park' : 'pay';
  const fired = mode === 'park' ? await firedCoursesFor(order, candidates) : null;
  const lines = fired ? selectPrintableItems(candidates, fired, order.items) : candidates;
  await noteDue(order.id, { key: print.dueKey, by: 'auto', lines });
  const outcome = await printKitchenPerCourse({ ...print, order, mode, candidates, fired });
  return outcome.printed.length + outcome.failed.length > 0;
}

/**
 * Prints what the kitchen lacks of an order that nobody entered here, within its run, and notes that it has all of it now.
 * Answers whether there was anything to print. `readAt` is when the order was read.
 */
export async function printMissingLines(
  order: OrderRecord,
  readAt: number,
  report?: KitchenPrint['report'],
): Promise<boolean> {
  const lines = order.items ?? [];
  const followUp = (await getPrintedSnapshot(order.id)) !== null;
  // A bon that the last run of the register began may be out already.
  await printDueCopies(order);
  const candidates = unprintedAgainst(await getPrintedSnapshot(order.id), lines);
  const dueKey = `auto:${readAt}`;
  if (order.source === 'POS_TICKET' && isCoursePrintEffective(lines))
    return printByCourse(order, { candidates, followUp, readAt, dueKey });
  await printForKitchen({
    order: { ...order, items: candidates, followUpBon: followUp },
    businessName: businessName(),
    dueKey,
    record: () => markItemsPrinted(order.id, lines, readAt),
    ...(report && { report }),
  });
  return candidates.length > 0;
}
