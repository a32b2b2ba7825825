import { create } from 'zustand';
import { every, type Stop } from '../../platform/clock.ts';
import { fieldsOf, listIn } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { onTablesChanged } from '../../service/realtime.ts';
import { noteServeSupport } from '../../session/serveRules.ts';
import type { TableRecord } from '../../tables/tableRecord.ts';

interface TableListState {
  tables: TableRecord[];
  /** A table's ticket is on its way into the cart. */
  joining: boolean;
  /** Asks for the tables again. Without an answer the ones held so far stay. */
  load: () => Promise<void>;
}

const readTables = (answer: unknown): TableRecord[] =>
  (listIn(answer, 'tables') ?? []).filter((table): table is TableRecord => !!fieldsOf(table).number);

/** The tables that the selling screen offers. */
export const useTableListStore = create<TableListState>((set) => ({
  tables: [],
  joining: false,
  load: async () => {
    try {
      const { data } = await api.get('/pos/tables');
      const tables = readTables(data);
      noteServeSupport(tables);
      set({ tables });
    } catch {
      // The next load is soon.
    }
  },
}));

const RELOAD_MS = 30_000;

/** Loads the tables now, every 30 seconds, and when they change hands; the answer ends that. */
export function keepTablesCurrent(): Stop {
  const load = () => void useTableListStore.getState().load();
  load();
  const stops = [every(RELOAD_MS, load), onTablesChanged(load)];
  return () => {
    for (const stop of stops) stop();
  };
}
