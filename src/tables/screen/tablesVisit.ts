import { createStore } from 'zustand';
import { sameFields } from '../../cart/sameFields.ts';
import { storage } from '../../platform/storage.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { heldUntilOf } from '../look/tableState.ts';
import { keepTablesCurrent, useTableListStore } from '../tableListStore.ts';
import type { TableRecord } from '../tableRecord.ts';
import { validFilter } from './tableFilters.ts';

export type TablesView = 'grid' | 'layout';

/** A table with guests who have ordered. */
export type ServedTable = TableRecord & { orderId: string };

export type TablesDialog =
  | { name: 'floor' | 'room' }
  | { name: 'table'; table: ServedTable }
  | { name: 'transfer' | 'split'; table: ServedTable; ticket: OrderRecord }
  /** Without tickets: all that somebody serves. */
  | { name: 'handover'; orderIds?: string[] }
  | { name: 'reservation'; table: TableRecord };

export interface TablesState {
  /** Nothing else shows until the first load has ended. */
  loading: boolean;
  /** The numbers of the tables whose guests have paid and still sit there: they look different once that time is over. */
  held: string;
  view: TablesView;
  /** Null for all. */
  floor: string | null;
  room: string | null;
  dialog: TablesDialog | null;
  /** The action that runs, by the name of its key. */
  acting: string | null;
}

const VIEW_KEY = 'pos_tables_view_mode';
const RELOAD_MS = 15_000;

const first: TablesState = {
  loading: true,
  held: '',
  view: 'grid',
  floor: null,
  room: null,
  dialog: null,
  acting: null,
};

export type TablesVisit = ReturnType<typeof createTablesVisit>;

/** One visit of the tables screen: what it shows, and what is being done there. The next visit begins anew. */
export function createTablesVisit() {
  const store = createStore<TablesState>(() => first);
  const { getState, setState } = store;
  let isOpen = false;
  /** Each action, and each step to something else, ends the turn of the one before. */
  let turn = 0;
  let hasChosenView = false;

  async function reload(): Promise<readonly TableRecord[]> {
    const { load, loadElements } = useTableListStore.getState();
    const tables = await load();
    const held = String(
      useTableListStore
        .getState()
        .tables.filter(heldUntilOf)
        .map(({ number }) => number),
    );
    const filter = validFilter(useTableListStore.getState().tables, getState());
    const next = { loading: false, held, ...filter };
    // Most answers bring nothing new: then nothing is drawn anew.
    if (!sameFields(next, getState(), ['loading', 'held', 'floor', 'room'])) setState(next);
    void loadElements();
    return tables;
  }

  function show(dialog: TablesDialog | null): void {
    turn++;
    setState({ dialog, acting: null });
  }

  async function restoreView(): Promise<void> {
    const stored = await storage.get(VIEW_KEY).catch(() => null);
    if (stored === 'layout' && !hasChosenView) setState({ view: 'layout' });
  }

  return {
    store,
    isOpen: () => isOpen,
    reload,
    show,
    close: () => show(null),
    showView: (view: TablesView) => {
      hasChosenView = true;
      setState({ view });
      storage.set(VIEW_KEY, view).catch(() => {});
    },
    showFloor: (floor: string | null) =>
      setState(({ room }) => validFilter(useTableListStore.getState().tables, { floor, room })),
    showRoom: (room: string | null) => setState({ room }),
    /**
     * Runs one action at a time, from the tap on. Whoever closes its dialog, goes to another table or leaves the screen no
     * longer wants what it brings: `isWanted` tells.
     */
    act: async (name: string, work: (isWanted: () => boolean) => Promise<void>): Promise<void> => {
      if (getState().acting) return;
      const mine = ++turn;
      const isWanted = () => isOpen && turn === mine;
      setState({ acting: name });
      await work(isWanted).finally(() => {
        if (turn === mine) setState({ acting: null });
      });
    },
    /** Begins the visit; answers with what ends it. */
    open: (): (() => void) => {
      isOpen = true;
      void restoreView();
      const stop = keepTablesCurrent(reload, RELOAD_MS);
      return () => {
        isOpen = false;
        stop();
      };
    },
  };
}
