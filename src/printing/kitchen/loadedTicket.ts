import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { courseOf } from '../layouts/courses.ts';
import { firedCoursesFor, isCoursePrintEffective } from './coursePrint.ts';
import { heldItems, itemsOfCourses, lowestCourse } from './courseRules.ts';
import type { InRun } from './kitchenRun.ts';
import { countOthersPrint, isPrintedHere } from './othersPrint.ts';
import { havePartsLeft } from './printedLines.ts';
import { linesWithin } from './printedUnits.ts';

/** A ticket as it was loaded: its lines, and the courses with which the kitchen was to wait then. */
export type LoadedTicket = Pick<OrderRecord, 'items' | 'heldCourses'>;

/**
 * The lines that have waited for their course so far. When the first course was paid apart, the next one has become the
 * ticket's first; but nobody has printed it as long as the service still holds it back.
 */
export async function neverCalled(ticket: OrderRecord): Promise<OrderLine[]> {
  const { id, items, heldCourses } = ticket;
  if (!isCoursePrintEffective(items)) return [];
  const hasFirstLeft = heldCourses ? heldCourses.includes(lowestCourse(items) ?? 0) : await havePartsLeft(id);
  const all = hasFirstLeft ? [...(items ?? []), { course: 1 }] : items;
  const fired = await firedCoursesFor({ ...ticket, items: all ?? null }, items);
  return fired || !heldCourses ? heldItems(items, fired ?? [], all) : itemsOfCourses(items, heldCourses);
}

/** The waiting lines that the kitchen gets with the next save, since the courses before theirs have left the ticket. */
export function setFreeBySave({ items, heldCourses }: LoadedTicket, saved: readonly OrderLine[]): OrderLine[] {
  if (!isCoursePrintEffective(items)) return [];
  const first = lowestCourse(saved) ?? 0;
  const waiting = itemsOfCourses(items, heldCourses).filter((line) => courseOf(line) <= first);
  return linesWithin(aggregate(saved), waiting);
}

/**
 * What a ticket held when it was loaded was printed by others. `ownKey` is that of the save or payment that is printed now,
 * `readAt` when the ticket was read after it.
 */
export async function countLoadedAsPrinted(
  ticket: InRun<OrderRecord>,
  loaded: LoadedTicket,
  { ownKey, readAt }: { ownKey: string; readAt: number },
): Promise<void> {
  if (await isPrintedHere(ticket)) return;
  await countOthersPrint(ticket.run, loaded.items, await neverCalled({ ...ticket, ...loaded }), readAt, ownKey);
}
