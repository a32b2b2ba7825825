import { create } from 'zustand';
import { every, type Stop } from '../platform/clock.ts';
import { storedTable } from '../platform/storedValues.ts';
import { api, currentLocationId } from '../service/api.ts';
import { lastOpenTickets } from '../service/orders/openTickets.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { onTablesChanged } from '../service/realtime.ts';
import { noteServeSupport } from '../session/serveCheck.ts';
import { readPlanElements, readTables, type TablePlanElement, type TableRecord } from './tableRecord.ts';

interface TableListState {
  tables: readonly TableRecord[];
  /** Walls and plants of the room plan. */
  elements: readonly TablePlanElement[];
  /** A table's ticket is on its way into the cart. */
  joining: boolean;
  /** The reserved table that was chosen for the sale, while staff are asked about its party. */
  reserved: TableRecord | null;
  /** Asks for the tables again, and answers with them. Without an answer the ones held so far stay; it answers with none. */
  load: () => Promise<readonly TableRecord[]>;
  /** The same for the walls and plants, which only the room plan needs. */
  loadElements: () => Promise<void>;
  /** Another location has other tables. */
  reset: () => void;
}

/** What has not changed stays the same record: nothing of it is drawn anew. */
function withUnchanged<Item>(before: readonly Item[], now: Item[], keyOf: (item: Item) => string): readonly Item[] {
  const known = new Map(before.map((item) => [keyOf(item), item]));
  const items = now.map((item) => {
    const old = known.get(keyOf(item));
    return old && JSON.stringify(old) === JSON.stringify(item) ? old : item;
  });
  return items.length === before.length && items.every((item, at) => item === before[at]) ? before : items;
}

/** The last answer for each location: after a restart without the service, staff still find their guests. */
const lastAnswers = storedTable('pos_tables_v1', readTables);

/** Guests may have ordered after the last list came, and before the service was out of reach. */
function withTicket(table: TableRecord, tickets: readonly OrderRecord[]): TableRecord {
  const ticket = table.orderId ? undefined : tickets.find(({ tableNumber }) => tableNumber === table.number);
  if (!ticket) return table;
  const { id: orderId, totalCents: orderTotal, items, ticketStatus } = ticket;
  return { ...table, status: 'occupied', orderId, orderTotal, itemCount: items?.length, ticketStatus };
}

const first = { tables: [], elements: [], joining: false, reserved: null };

/** The tables of the location: the one list for all who offer or show them. */
export const useTableListStore = create<TableListState>((set, get) => {
  const keepElements = (elements: TablePlanElement[]) =>
    set({ elements: withUnchanged(get().elements, elements, ({ id }) => id) });
  return {
    ...first,
    load: async () => {
      try {
        const { data } = await api.get('/pos/tables', { onlyChecks: true });
        const tables = readTables(data);
        noteServeSupport(tables);
        const { tables: before } = get();
        const now = withUnchanged(before, tables, ({ number }) => number);
        set({ tables: now });
        if (now !== before) void lastAnswers.change((all) => ({ ...all, [currentLocationId() ?? '']: tables }));
        if (!Array.isArray(data)) keepElements(readPlanElements(data) ?? []);
        return tables;
      } catch (error) {
        console.error('Failed to load tables:', error);
        const last = (await lastAnswers.read().catch(lastAnswers.current))[currentLocationId() ?? ''] ?? [];
        const { tickets } = await lastOpenTickets();
        const held = get().tables;
        const tables = (held.length ? held : last).map((table) => withTicket(table, tickets));
        set({ tables: withUnchanged(held, tables, ({ number }) => number) });
        return [];
      }
    },
    loadElements: async () => {
      const answer = await api.get('/pos/tables/elements', { onlyChecks: true }).catch(() => undefined);
      const elements = readPlanElements(answer?.data);
      if (elements) keepElements(elements);
    },
    reset: () => set(first),
  };
});

/** Loads the tables now, again and again, and when they change hands; the answer ends that. */
export function keepTablesCurrent(load: () => unknown, everyMs: number): Stop {
  const run = () => void load();
  run();
  const stops = [every(everyMs, run), onTablesChanged(run)];
  return () => {
    for (const stop of stops) stop();
  };
}
