import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { getAutoPrintChannelEnabled } from '../printSwitches.ts';
import { heldItems } from './courseRules.ts';
import { abandonedDue, moveDue, nameDue } from './dueLines.ts';
import { countsOf, takeOut, unitsOf, withNote, withOthersPrint } from './kitchenRecord.ts';
import { changeRecord, nameOf, recordOf } from './kitchenRecords.ts';
import type { InRun, KitchenRun } from './kitchenRun.ts';
import { loadKitchenOrder } from './loadKitchenOrder.ts';
import { followOrder, markItemsPrintedExcept } from './printedLines.ts';
import { type Lines, sumLines, unprintedAgainst } from './printedUnits.ts';

/** Reads an order. What is due of it lies under its own id from then on, should the service have given it one since. */
export async function loadOwing(orderId: string): Promise<OrderRecord | null> {
  const order = await loadKitchenOrder(orderId);
  if (order) await moveDue(orderId, order);
  return order;
}

/**
 * Lines of an order may be due under another one: the power went before the register learned which order a save had opened, or
 * guests have taken them here since. They are not taken for those of others until their order is offered. `ownKey` is that of
 * what this register adds just now: `items` are without it.
 */
export async function findOwingOrders(run: KitchenRun, items: Lines, ownKey?: string): Promise<void> {
  for (const [orderId, notes] of await abandonedDue()) {
    const isOfWrite = notes.some(({ key }) => key === orderId);
    try {
      if (isOfWrite) await loadOwing(orderId);
    } catch (error) {
      console.warn('[Küchenbon] Bestellung unbekannt:', messageOf(error));
      if (statusOf(error) === 404) continue;
    }
    if (nameOf(orderId) === nameOf(run)) {
      // It may not list them any more.
      for (const { key } of notes) nameDue(run, key, items);
      continue;
    }
    for (const { key, at } of notes) {
      const note = recordOf(orderId).due.find((each) => each.key === key);
      // Once its order is known, only a line that is not there any more has no id.
      const lines = (note?.lines ?? []).filter(({ id }) => id || isOfWrite);
      // What is on record here has come with something else.
      const { printed, due } = recordOf(run);
      const others = due.filter((each) => each.key !== key && each.key !== ownKey).flatMap((each) => each.lines);
      const known = sumLines(countsOf(printed?.units), aggregate(others));
      const { taken } = takeOut(unprintedAgainst(known, items), unitsOf(lines));
      if (taken.length) await changeRecord(run, (record) => withNote(record, { key, by: 'unclear', at, lines: taken }));
    }
  }
}

/**
 * Others have saved these lines of an order, at another register or before this one knew the order. Whoever saves a line
 * prints it: so the kitchen has got them, but for what waits for its course, and what is due here. `ownKey` is that of what
 * this register adds to them just now.
 */
export async function countOthersPrint(
  run: KitchenRun,
  items: Lines,
  waiting: Lines,
  readAt = now(),
  ownKey?: string,
): Promise<void> {
  await findOwingOrders(run, items, ownKey);
  await changeRecord(run, (record) => withOthersPrint(record, items, waiting, readAt, ownKey));
}

let isMissed = async (_ticket: OrderRecord): Promise<boolean> => false;

/** Sets who knows whether a ticket came while this register, which prints for others, could not hear of it. */
export function setMissedTicketTest(test: typeof isMissed): void {
  isMissed = test;
}

export const wasMissed = (ticket: OrderRecord): Promise<boolean> => isMissed(ticket);

/**
 * Whether the kitchen gets a ticket from this register alone, which prints for others: then it goes by what it has printed
 * itself. It may come to print a ticket that it has not seen to so far.
 */
export async function isPrintedHere({ run, ...ticket }: InRun<OrderRecord>): Promise<boolean> {
  if (!(await getAutoPrintChannelEnabled('quindle'))) return false;
  const { printed, isOwn } = recordOf(run);
  if (printed) return true;
  if (!isOwn && !(await isMissed(ticket))) return false;
  await markItemsPrintedExcept(run, ticket.items, ticket.items, 0);
  return true;
}

/** The course was called, and has come out where it had to. */
export function noteCalled(orderId: string, course: number): void {
  if (recordOf(orderId).printed)
    void changeRecord(orderId, (record) => ({ ...record, called: [...(record.called ?? []), course] }));
}

/**
 * Others have changed an order. What has left it is off the record; what they have put on a ticket they have printed, unless
 * this register prints for them. A course that has just been called may still be waited for here.
 */
export async function followOthers(order: InRun<OrderRecord>, readAt = now()): Promise<void> {
  const { run, items, firedCourses, ticketStatus } = order;
  await followOrder(run, order, readAt);
  const { printed, called } = recordOf(run);
  if (!printed) return;
  void changeRecord(run, (record) => ({ ...record, called: firedCourses ?? [] }));
  if (!called || ticketStatus !== 'SAVED' || (await getAutoPrintChannelEnabled('quindle'))) return;
  await countOthersPrint(run, items, heldItems(items, called, [...(items ?? []), { course: 1 }]), readAt);
}
