import { now } from '../../platform/clock.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { hasPendingSplitSettle } from '../../unsent/split/pendingSettles.ts';
import { takeInHandAlong } from './dueLines.ts';
import { type DishUnits, type DueNote, named, takeOut, unitsOf, withNote, withoutLines } from './kitchenRecord.ts';
import { changeRecord, recordedOrders, recordOf } from './kitchenRecords.ts';
import { loadTickets } from './loadKitchenOrder.ts';

/*
 * Dishes are due of an order that does not list them any more: while this register could not hear of it, guests have taken them
 * to another table, or paid them apart elsewhere. There they are due now.
 */

/** Lines of other orders that may be those of a write. */
const unclearLines = (writeKey: string): OrderLine[] =>
  recordedOrders()
    .flatMap((orderId) => recordOf(orderId).due)
    .flatMap(({ key, by, lines }) => (key === writeKey && by === 'unclear' ? lines : []));

/** Answers the orders on which they are. Fails while the service does not list these. */
export async function followTakenAlong({ id, items }: OrderRecord, notes: readonly DueNote[]): Promise<string[]> {
  const lost = notes.map((note) => ({
    note,
    lines: named(takeOut(note.lines, unitsOf(items)).left, unclearLines(note.key)),
  }));
  if (!lost.some(({ lines }) => lines.length)) return [];
  const found = new Set<string>();
  // What was paid apart here takes its share along by itself.
  const isSettling = await hasPendingSplitSettle(id);
  for (const order of await loadTickets()) {
    const isPart = order.fromSplitTicketId === id && !isSettling && !recordedOrders().includes(order.id);
    // A part has lines of its own.
    const unitsThere = (lines: readonly OrderLine[]): DishUnits[] =>
      isPart ? unitsOf(lines.map(({ id: _, ...line }) => line)) : unitsOf(lines).filter((unit) => unit.id);
    for (const each of order.id === id ? [] : lost) {
      const { taken: come } = takeOut(order.items ?? [], unitsThere(each.lines));
      if (!come.length) continue;
      const { taken: gone, left } = takeOut(each.lines, unitsThere(come));
      const { key, by } = each.note;
      each.lines = left;
      found.add(order.id);
      takeInHandAlong(id, [each.note], order.id, key);
      const note = { key, by: by === 'save' ? by : 'print', at: now(), lines: come } as const;
      // Without waiting in between: the disk never has them under neither order, nor under both.
      await Promise.all([
        changeRecord(id, (record) => withoutLines(record, gone, (due) => due.key === key)),
        changeRecord(order.id, (record) => withNote(record, note)),
      ]);
    }
  }
  return [...found];
}
