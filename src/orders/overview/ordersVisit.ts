import { createStore } from 'zustand';
import { every } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { lastReceiptSettings, type ReceiptSettings } from '../../printing/receiptSettings.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { type DayStats, readDayStats, readTopProducts, type TopProduct } from './dayStats.ts';
import type { OrdersFilter } from './orderLists.ts';

const LISTS_MS = 3000;
const STATS_MS = 60000;

export interface OrdersVisitState {
  search: string;
  filter: OrdersFilter;
  /** The order whose details show, as it was when it was tapped. */
  selected: OrderRecord | null;
  /** Somebody has asked for everything anew. */
  refreshing: boolean;
  /** The lists were asked for once: what they lack then is not there. */
  isLoaded: boolean;
  receiptSettings: ReceiptSettings | null;
  stats: DayStats | null;
  topProducts: readonly TopProduct[];
}

const first: OrdersVisitState = {
  search: '',
  filter: 'active',
  selected: null,
  refreshing: false,
  isLoaded: false,
  receiptSettings: null,
  stats: null,
  topProducts: [],
};

export type OrdersVisit = ReturnType<typeof createOrdersVisit>;

/** One visit of the orders screen. The next one begins anew. */
export function createOrdersVisit() {
  const store = createStore<OrdersVisitState>(() => first);
  const { getState, setState } = store;
  let isOpen = false;

  async function loadLists(): Promise<void> {
    const { fetchOnlineOrders, fetchQrOrders, fetchPosOrders } = useOrdersStore.getState();
    await Promise.all([fetchOnlineOrders(), fetchQrOrders(), fetchPosOrders()]);
  }

  /** What cannot be loaded stays as it was; only the products go, since they would be of another day. */
  async function loadStats(): Promise<void> {
    try {
      setState({ stats: readDayStats((await api.get('/pos/orders/stats')).data) });
    } catch (error) {
      console.warn('Failed to load order stats:', messageOf(error));
    }
    const topProducts = await api.get('/pos/reports/summary?period=day').then(
      ({ data }) => readTopProducts(data),
      () => [],
    );
    setState({ topProducts });
  }

  return {
    store,
    isOpen: () => isOpen,
    /** Whether the details of this order are still what somebody looks at. */
    shows: (id: string) => isOpen && getState().selected?.id === id,
    select: (selected: OrderRecord | null) => setState({ selected }),
    showFilter: (filter: OrdersFilter) => setState({ filter }),
    type: (search: string) => setState({ search }),
    refresh: async () => {
      if (getState().refreshing) return;
      setState({ refreshing: true });
      await Promise.all([loadLists(), loadStats()]);
      setState({ refreshing: false });
    },
    /** Begins the visit; answers with what ends it. */
    open: (): (() => void) => {
      isOpen = true;
      void loadLists().then(() => setState({ isLoaded: true }));
      void loadStats();
      void lastReceiptSettings().then((receiptSettings) => setState({ receiptSettings }));
      const stops = [every(LISTS_MS, () => void loadLists()), every(STATS_MS, () => void loadStats())];
      return () => {
        isOpen = false;
        for (const stop of stops) stop();
      };
    },
  };
}
