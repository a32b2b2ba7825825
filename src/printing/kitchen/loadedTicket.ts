import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { getAutoPrintChannelEnabled } from '../printSwitches.ts';
import { firedCoursesFor, isCoursePrintEffective } from './coursePrint.ts';
import { heldItems, lowestCourse } from './courseRules.ts';
import { dueOf } from './dueLines.ts';
import { findOwingOrders } from './owingOrders.ts';
import { getPrintedSnapshot, havePartsLeft, markItemsPrintedExcept } from './printedLines.ts';
import type { Lines } from './printedUnits.ts';

let isMissed = async (_ticket: OrderRecord): Promise<boolean> => false;

/** Sets who knows whether a ticket came while this register, which prints for others, could not hear of it. */
export function setMissedTicketTest(test: typeof isMissed): void {
  isMissed = test;
}

/**
 * The lines that have waited for their course so far. When the first course was paid apart, the next one has become the
 * ticket's first; but nobody has printed it. Where another register took that money, `heldCourses` tell: those with which
 * the kitchen was to wait when the ticket was loaded.
 */
export async function neverCalled(
  ticket: OrderRecord,
  heldCourses: readonly number[] | null = null,
): Promise<OrderLine[]> {
  const { id, items } = ticket;
  if (!isCoursePrintEffective(items)) return [];
  const hasFirstLeft = heldCourses?.includes(lowestCourse(items) ?? 0) || (await havePartsLeft(id));
  const all = hasFirstLeft ? [...(items ?? []), { course: 1 }] : items;
  return heldItems(items, (await firedCoursesFor({ ...ticket, items: all ?? null }, items)) ?? [], all);
}

/**
 * Whoever saves a line prints it. So what a ticket held when it was loaded was printed where it was saved, but for courses
 * that nobody has called and for what was due here. `ownKey` is that of the save or payment that is printed now. A register
 * that prints for others goes by what it has printed itself.
 */
export async function countLoadedAsPrinted(
  ticket: OrderRecord,
  loaded: Lines,
  ownKey: string,
  heldCourses?: readonly number[] | null,
): Promise<void> {
  if (await getAutoPrintChannelEnabled('quindle')) {
    if (await getPrintedSnapshot(ticket.id)) return;
    if (await isMissed(ticket)) return markItemsPrintedExcept(ticket.id, loaded, loaded);
  }
  await findOwingOrders(ticket.id);
  const due = (await dueOf(ticket.id)).filter(({ key }) => key !== ownKey).flatMap(({ lines }) => lines);
  const held = await neverCalled({ ...ticket, items: [...(loaded ?? [])] }, heldCourses);
  await markItemsPrintedExcept(ticket.id, loaded, [...due, ...held]);
}
