import { now } from '../../platform/clock.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { hasPendingSplitSettle } from '../../unsent/split/pendingSettles.ts';
import { takeInHandAlong } from './dueLines.ts';
import {
  type DishUnits,
  leftKey,
  named,
  takeOut,
  unitsOf,
  withNote,
  withoutIds,
  withoutLines,
} from './kitchenRecord.ts';
import { changeRecord, recordedOrders, recordOf } from './kitchenRecords.ts';
import { loadTickets } from './loadKitchenOrder.ts';

/*
 * Dishes are due of an order that does not list them any more: while this register could not hear of it, guests have taken them
 * to another table, or paid them apart elsewhere. There they are due now.
 */

/** Lines of other orders that may be those of a write. */
const unclearLines = (key: string, orderIds = recordedOrders()): OrderLine[] =>
  orderIds
    .flatMap((orderId) => recordOf(orderId).due)
    .flatMap((note) => (note.by === 'unclear' && leftKey(note.key) === key ? note.lines : []));

/** Answers the orders on which they are. Fails while the service does not list these. */
export async function followTakenAlong(orderId: string): Promise<string[]> {
  const lost = recordOf(orderId)
    .due.filter(({ by }) => by === 'left')
    .map((note) => ({ note, lines: named(note.lines, unclearLines(note.key)) }));
  // What was paid apart here takes its share along by itself.
  if (!lost.length || (await hasPendingSplitSettle(orderId))) return [];
  const found = new Set<string>();
  for (const { id, items, fromSplitTicketId } of await loadTickets()) {
    for (const each of id === orderId ? [] : lost) {
      // Of a part that was paid here, only that may be due of which nobody could tell it then.
      const listed = recordedOrders().includes(id) ? unclearLines(each.note.key, [id]) : (items ?? []);
      const isPart = fromSplitTicketId === orderId && listed.length > 0;
      // A part has lines of its own.
      const unitsThere = (lines: readonly OrderLine[]): DishUnits[] =>
        isPart ? withoutIds(unitsOf(lines)) : unitsOf(lines).filter((unit) => unit.id);
      const { taken: come } = takeOut(isPart ? listed : (items ?? []), unitsThere(each.lines));
      if (!come.length) continue;
      const { taken: gone, left } = takeOut(each.lines, unitsThere(come));
      const { key } = each.note;
      each.lines = left;
      found.add(id);
      takeInHandAlong(orderId, [each.note], id, key);
      const note = { key, by: 'save', at: now(), lines: come } as const;
      // Without waiting in between: the disk never has them under neither order, nor under both.
      await Promise.all([
        changeRecord(orderId, (record) => withoutLines(record, gone, (due) => due.key === key)),
        changeRecord(id, (record) =>
          withNote(
            withoutLines(record, come, ({ by }) => by === 'unclear'),
            note,
          ),
        ),
      ]);
    }
  }
  return [...found];
}
