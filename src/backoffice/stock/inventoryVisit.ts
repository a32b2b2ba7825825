import { createStore } from 'zustand';
import { createLabelVisit } from '../labels/labelVisit.ts';
import { createMovementsVisit } from '../movements/movementsVisit.ts';
import { createProductVisit } from '../movements/productVisit.ts';
import { createReturnsVisit } from '../supplierReturns/returnsVisit.ts';
import { createStockVisit } from './stockVisit.ts';
import { createWarehouse } from './warehouse.ts';

export type InventoryTab = 'stock' | 'movements';
export type InventoryVisit = ReturnType<typeof createInventoryVisit>;

/** One visit of the stock screen: its two views and the dialogs over them, which all know one warehouse. */
export function createInventoryVisit() {
  const warehouse = createWarehouse();
  const stock = createStockVisit(warehouse);
  const movements = createMovementsVisit(warehouse);
  const store = createStore<{ tab: InventoryTab }>(() => ({ tab: 'stock' }));
  return {
    store,
    warehouse: warehouse.store,
    stock,
    movements,
    product: createProductVisit(),
    labels: createLabelVisit(),
    returns: createReturnsVisit(warehouse, () => void stock.loadStock({ silent: true })),
    showTab: (tab: InventoryTab) => store.setState({ tab }),
    /** The view that shows now loads anew. */
    loadTab: (tab: InventoryTab) => void (tab === 'stock' ? stock.loadStock() : movements.loadMovements()),
  };
}
