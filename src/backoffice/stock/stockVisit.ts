import { createStore } from 'zustand';
import { after, type Stop } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { recordsIn } from '../../service/apiFailure.ts';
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
  /** `asked` is what the newest load asks for. */
  const store = createStore(() => ({ search: '', lowOnly: false, asked: '', loading: true, refreshing: false }));
  const { getState, setState } = store;
  let stopWaiting: Stop = () => {};

  async function loadStock({ silent = false } = {}): Promise<void> {
    stopWaiting();
    const { search, lowOnly } = getState();
    const asked = stockQuery(search, lowOnly);
    setState({ asked, ...(!silent && { loading: true }) });
    let found: unknown;
    try {
      const isNewest = await list.renew(async () => {
        const answer = recordsIn(await api.get(`/pos/wms/stock${asked}`));
        found = fieldsOf(answer).warehouse;
        return found ? readStockItems(answer) : [];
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
