import { mayOpenTicket } from '../../cart/loaded/mayOpenTicket.ts';
import type { ServedTable, TablesVisit } from '../screen/tablesVisit.ts';
import { readTableTicket } from '../screen/tableTicket.ts';
import type { TableRecord } from '../tableRecord.ts';

/** Lets staff choose where the guests of a table, or some of their things, go. */
export const openTransferModal = (table: TableRecord, visit: TablesVisit): Promise<void> =>
  visit.act(`transfer ${table.number}`, async (isWanted) => {
    if (!table.orderId) return;
    const served = table as ServedTable;
    const ticket = await readTableTicket(served, visit, isWanted, mayOpenTicket);
    if (ticket) visit.show({ name: 'transfer', table: served, ticket });
  });
