import { createStore } from 'zustand';
import { after, type Stop, sleep } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { createLoadedList } from '../../service/loadedList.ts';
import { normalizeScannedEan } from '../../shop/products/scannedCodes.ts';
import { readStockItems, type StockItem } from './stockItem.ts';
import type { Warehouse } from './warehouse.ts';

const TYPING_PAUSE_MS = 300;

/** A code asks for that one article, any other text for names. */
export function stockQuery(search: string, lowOnly: boolean): string {
  const query = new URLSearchParams();
  const code = normalizeScannedEan(search);
  if (/^\d{8,14}$/.test(code)) query.set('ean', code);
  else if (search.trim()) query.set('search', search.trim());
  if (lowOnly) query.set('lowStockOnly', '1');
  return query.size ? `?${query}` : '';
}

export type StockVisit = ReturnType<typeof createStockVisit>;

/** What lies in the warehouse, during one visit of its screen. */
export function createStockVisit(warehouse: Warehouse) {
  const list = createLoadedList<StockItem>();
  const store = createStore(() => ({ search: '', lowOnly: false, loading: true, refreshing: false }));
  const { getState, setState } = store;
  let stopWaiting: Stop = () => {};
  /** What the newest load asks for, and what the listed goods were asked for. */
  let asked = '';
  let listed = '';

  async function loadStock({ silent = false } = {}): Promise<void> {
    stopWaiting();
    if (!silent) setState({ loading: true });
    const { search, lowOnly } = getState();
    const query = stockQuery(search, lowOnly);
    asked = query;
    let found: unknown;
    try {
      const isNewest = await list.renew(async () => {
        const answer = (await api.get(`/pos/wms/stock${query}`)).data;
        found = fieldsOf(answer).warehouse;
        const items = found ? readStockItems(answer) : [];
        await sleep(0); // thousands are read in one frame, and drawn in the next
        if (asked === query) listed = query;
        return items;
      });
      if (!isNewest) return;
      warehouse.note(found);
    } catch (error) {
      if (!warehouse.isNoWarehouseError(error)) console.warn('WMS stock load failed:', messageOf(error));
    }
    setState({ loading: false, refreshing: false });
  }

  return {
    store,
    list: list.store,
    /** Names what is listed now. */
    listed: () => listed,
    loadStock,
    refresh: () => {
      setState({ refreshing: true });
      return loadStock({ silent: true });
    },
    onSearchChange: (search: string) => {
      setState({ search });
      stopWaiting();
      stopWaiting = after(TYPING_PAUSE_MS, () => void loadStock({ silent: true }));
    },
    toggleLowOnly: () => {
      setState({ lowOnly: !getState().lowOnly });
      void loadStock();
    },
    /** The screen closes: nobody waits for what was typed any more. */
    leave: () => stopWaiting(),
  };
}
