import { createStore, type StoreApi } from 'zustand';
import { errorCodeOf, statusOf } from '../../service/apiFailure.ts';

export interface Warehouse {
  store: StoreApi<{ noWarehouse: boolean }>;
  /** What an answer says: one without a warehouse comes from a location that keeps no stock. */
  note: (warehouse: unknown) => void;
  /** Whether a request failed because there is none. */
  isNoWarehouseError: (error: unknown) => boolean;
}

/** Whether the location keeps a stock at all. Every answer about it tells that anew. */
export function createWarehouse(): Warehouse {
  const store = createStore(() => ({ noWarehouse: false }));
  return {
    store,
    note: (warehouse) => store.setState({ noWarehouse: !warehouse }),
    isNoWarehouseError: (error) => {
      const noWarehouse = statusOf(error) === 404 || errorCodeOf(error) === 'no_warehouse';
      if (noWarehouse) store.setState({ noWarehouse });
      return noWarehouse;
    },
  };
}
