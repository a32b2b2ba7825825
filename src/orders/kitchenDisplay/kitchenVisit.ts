import { createStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { every, now, type Stop } from '../../platform/clock.ts';
import { api } from '../../service/api.ts';
import { withNews } from '../../service/orders/newsOfOrder.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { readOrders } from '../../service/orders/readOrder.ts';
import {
  onKdsChanged,
  onNewOrder,
  onOrderCancelled,
  onOrderUpdated,
  onSocketConnected,
} from '../../service/realtime.ts';
import { repeatedList } from '../../service/repeatedList.ts';
import type { StartedDishes } from './kitchenColumns.ts';
import { type KitchenSummary, readKitchenSummary } from './kitchenSummary.ts';
import { followStarted, startDishes } from './startedDishes.ts';

const SUMMARY_MS = 15000;
/** The list is asked for so often, and has so long to come: on a silent line the kitchen reads within ten seconds that orders may be missing. */
const LOOK_EVERY_MS = 5000;
const ANSWER_MS = 5000;
const askForOrders = repeatedList((answer) => {
  if (!Array.isArray(answer)) throw new Error('the answer is no list of orders');
  return readOrders(answer);
}, ANSWER_MS);

export interface KitchenVisitState {
  orders: readonly OrderRecord[];
  started: StartedDishes;
  /** The list was loaded: only then are there no orders where none show. */
  isLoaded: boolean;
  /** When the service has last sent the list, while it does not; null while it does. */
  cutOffSince: number | null;
  refreshing: boolean;
  view: 'orders' | 'summary';
  /** Absent until the service has answered. */
  summary?: KitchenSummary | null;
  /** The orders whose cards show everything. */
  expanded: ReadonlySet<string>;
}

const first: KitchenVisitState = {
  orders: [],
  started: {},
  isLoaded: false,
  cutOffSince: null,
  refreshing: false,
  view: 'orders',
  expanded: new Set(),
};

export type KitchenVisit = ReturnType<typeof createKitchenVisit>;

type Change = (orders: readonly OrderRecord[]) => readonly OrderRecord[];

const added =
  (order: OrderRecord): Change =>
  (orders) =>
    orders.some(({ id }) => id === order.id) ? orders : [...orders, order];

const merged =
  (order: OrderRecord): Change =>
  (orders) =>
    orders.map((listed) => (listed.id === order.id ? withNews(listed, order) : listed));

/** What the kitchen display shows while it is open. The next time it begins anew. */
export function createKitchenVisit() {
  const store = createStore<KitchenVisitState>(() => first);
  const { getState, setState } = store;
  let isOpen = false;
  /** While a load runs: what has happened since it was sent. Its answer may not know of that. */
  let loading: Change[] | undefined;
  let stopSummary: Stop | undefined;
  let answeredAt = now();

  function change(apply: Change): void {
    loading?.push(apply);
    setState(({ orders }) => ({ orders: apply(orders) }));
  }

  async function loadOrders(): Promise<void> {
    const meanwhile: Change[] = [];
    loading = meanwhile;
    try {
      const listed = await askForOrders(`/owner/orders/kds?lang=${useLanguageStore.getState().language}`);
      const started = await followStarted(listed);
      if (meanwhile !== loading) return;
      answeredAt = now();
      const orders = meanwhile.reduce<readonly OrderRecord[]>((before, apply) => apply(before), listed);
      setState({ orders, started, isLoaded: true, cutOffSince: null });
    } catch (error) {
      console.error('Failed to load KDS orders:', error);
      if (meanwhile === loading) setState({ cutOffSince: answeredAt });
    }
    if (meanwhile === loading) loading = undefined;
  }

  async function loadSummary(): Promise<void> {
    try {
      const { data } = await api.get('/owner/kds/summary', { params: { lang: useLanguageStore.getState().language } });
      setState({ summary: data ? readKitchenSummary(data) : null });
    } catch (error) {
      console.error('Failed to load KDS summary:', error);
    }
  }

  return {
    store,
    isOpen: () => isOpen,
    change: (order: OrderRecord) => change(merged(order)),
    start: (order: OrderRecord) => setState({ started: startDishes(order) }),
    refresh: async () => {
      if (getState().refreshing) return;
      setState({ refreshing: true });
      if (getState().view === 'summary') void loadSummary();
      await loadOrders();
      setState({ refreshing: false });
    },
    show: (view: KitchenVisitState['view']) => {
      stopSummary?.();
      stopSummary = undefined;
      setState({ view });
      if (view !== 'summary') return;
      stopSummary = every(SUMMARY_MS, () => void loadSummary());
      void loadSummary();
    },
    toggle: (id: string) =>
      setState(({ expanded }) => ({
        expanded: expanded.has(id)
          ? new Set([...expanded].filter((other) => other !== id))
          : new Set([...expanded, id]),
      })),
    /** Begins the visit; answers with what ends it. */
    open: (): Stop => {
      isOpen = true;
      void loadOrders();
      const stops = [
        onNewOrder((order) => {
          change(added(order));
          // It names its dishes as they were booked, the list as the kitchen reads them.
          void loadOrders();
        }),
        onOrderUpdated((order) => change(merged(order))),
        // Else the kitchen would go on cooking.
        onOrderCancelled(({ order }) => change(merged(order))),
        onSocketConnected(() => void loadOrders()),
        // A course was called for.
        onKdsChanged(() => void loadOrders()),
        // Without events the display would look like a quiet evening.
        every(LOOK_EVERY_MS, () => {
          if (!loading) void loadOrders();
        }),
      ];
      return () => {
        isOpen = false;
        for (const stop of stops) stop();
        stopSummary?.();
      };
    },
  };
}
