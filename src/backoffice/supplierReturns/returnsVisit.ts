import { createStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import { createLoadedList } from '../../service/loadedList.ts';
import type { Warehouse } from '../stock/warehouse.ts';
import type { OnBooked } from './returnForm.ts';
import { printSupplierReturn } from './returnSlip.ts';
import { readSupplierReturn, type SupplierReturn } from './supplierReturn.ts';

export type ReturnsVisit = ReturnType<typeof createReturnsVisit>;

/** Returns to suppliers, a new one and those before. Each booking or failure calls `onStockChanged`. */
export function createReturnsVisit(warehouse: Warehouse, onStockChanged: () => void) {
  const history = createLoadedList<SupplierReturn>();
  /** The number of the form that is open. */
  const store = createStore<{ form: number | null; historyShown: boolean }>(() => ({
    form: null,
    historyShown: false,
  }));
  const { getState, setState } = store;
  let lastForm = 0;

  async function loadHistory(): Promise<void> {
    try {
      await history.load(async () => {
        const answer = (await api.get('/pos/wms/supplier-returns?limit=50')).data;
        return Array.isArray(answer) ? answer.filter(Boolean).map(readSupplierReturn) : [];
      });
    } catch (error) {
      if (!warehouse.isNoWarehouseError(error)) console.warn('WMS history load failed:', messageOf(error));
    }
  }

  return {
    store,
    warehouse: warehouse.store,
    history: history.store,
    loadHistory,
    openHistory: () => {
      history.store.setState({ items: null });
      setState({ historyShown: true });
      return loadHistory();
    },
    closeHistory: () => setState({ historyShown: false }),
    openForm: () => setState({ form: ++lastForm }),
    /** What was given up may have been booked after all. */
    closeForm: () => {
      setState({ form: null });
      onStockChanged();
    },
    onStockChanged,
    /** The answer closes only the form that it belongs to. Its slip prints in any case. */
    onReturnBooked:
      (form: number | null): OnBooked =>
      (answer, lines, reason) => {
        if (getState().form === form) setState({ form: null });
        const { t } = useLanguageStore.getState();
        showAlert(t('supplier_return_title'), t('supplier_return_success', { number: answer.returnNumber }));
        // The service may name the product alone; the slip names the size that was scanned.
        void printSupplierReturn({ ...answer, items: lines, reason: answer.reason || reason });
        onStockChanged();
      },
  };
}
