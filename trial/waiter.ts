import type { TableRecord } from '../src/tables/tableRecord.ts';
import { agreeing } from './cashier.ts';
import type { Till } from './till.ts';

/* What a waiter does at the tables screen. */

export type TablesVisit = ReturnType<Till['register']['createTablesVisit']>;

/** Moves the guests of a table, or one of their dishes, to a free one; sometimes with restless hands. */
export async function moveGuests(till: Till, visit: TablesVisit, table: TableRecord): Promise<void> {
  const { register, world } = till;
  await agreeing(till, register.openTransferModal(table, visit));
  const { dialog } = visit.store.getState();
  const free = register.useTableListStore.getState().tables.filter(({ status }) => status === 'free');
  const target = free[world.between(0, free.length - 1)]?.number;
  if (dialog?.name !== 'transfer' || !target) return;
  const [first] = dialog.ticket.items ?? [];
  const itemIds = first?.id && world.chance(0.6) ? [first.id] : null;
  const move = { table: dialog.table, ticket: dialog.ticket, target, itemIds };
  await agreeing(till, register.moveToTable(move, visit));
  if (world.chance(0.5)) await agreeing(till, register.moveToTable(move, visit));
  visit.close();
}

/** Throws unless each dish, which its note names, was paid once. */
export function checkPaidOnce({ orders }: Till['shop'], notes: readonly string[]): void {
  for (const note of notes) {
    const lines = orders.flatMap(({ items, ticketStatus }) =>
      items
        .filter((item) => item.note === note)
        .map(({ quantity }) => ({ quantity, isPaid: ticketStatus !== 'SAVED' })),
    );
    if (lines.length !== 1 || lines[0]?.quantity !== 1 || !lines[0].isPaid)
      throw new Error(`Dish ${note} stands in the books as ${JSON.stringify(lines)}.`);
  }
}
