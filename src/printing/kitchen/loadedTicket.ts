import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { getAutoPrintChannelEnabled } from '../printSwitches.ts';
import { firedCoursesFor, isCoursePrintEffective } from './coursePrint.ts';
import { heldItems } from './courseRules.ts';
import { dueOf } from './dueLines.ts';
import { findOwingOrders } from './owingOrders.ts';
import { getPrintedSnapshot, markItemsPrintedExcept } from './printedLines.ts';
import type { Lines } from './printedUnits.ts';

let isMissed = async (_ticket: OrderRecord): Promise<boolean> => false;

/** Sets who knows whether a ticket came while this register, which prints for others, could not hear of it. */
export function setMissedTicketTest(test: typeof isMissed): void {
  isMissed = test;
}

/**
 * Whoever saves a line prints it. So what a ticket held when it was loaded was printed where it was saved, but for courses
 * that nobody has called and for what was due here. `ownKey` is that of the save or payment that is printed now. A register
 * that prints for others goes by what it has printed itself.
 */
export async function countLoadedAsPrinted(ticket: OrderRecord, loaded: Lines, ownKey: string): Promise<void> {
  if (await getAutoPrintChannelEnabled('quindle')) {
    if (await getPrintedSnapshot(ticket.id)) return;
    if (await isMissed(ticket)) return markItemsPrintedExcept(ticket.id, loaded, loaded);
  }
  await findOwingOrders();
  const due = (await dueOf(ticket.id)).filter(({ key }) => key !== ownKey).flatMap(({ lines }) => lines);
  const held = isCoursePrintEffective(loaded)
    ? heldItems(loaded, (await firedCoursesFor({ ...ticket, items: [...(loaded ?? [])] }, loaded)) ?? [])
    : [];
  await markItemsPrintedExcept(ticket.id, loaded, [...due, ...held]);
}
