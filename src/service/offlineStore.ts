import { create } from 'zustand';
import { parsedJson, withIds } from '../platform/outsideData.ts';
import { storage } from '../platform/storage.ts';
import { api } from './api.ts';
import { getDeviceId } from './deviceIdentity.ts';
import { idempotencyKeyOf } from './queue/queueableWrites.ts';

const ORDERS_KEY = 'pending_orders';

/** An order that an earlier version of the register kept on the device. */
export interface PendingOrder {
  id: string;
  data: unknown;
  createdAt: string;
}

interface OfflineState {
  /**
   * Whether the device is connected to any network. Whether the service is in reach is another question, which
   * `useOfflineQueueStore` answers.
   */
  isOnline: boolean;
  pendingOrders: PendingOrder[];
  initOfflineStore: () => Promise<void>;
  setOnline: (isOnline: boolean) => void;
  syncPendingOrders: () => Promise<void>;
}

export const useOfflineStore = create<OfflineState>((set, get) => {
  let syncing = false;

  async function sendOrder(order: PendingOrder): Promise<void> {
    // The same key at each try: the service may have booked the order although its answer got lost.
    const key = idempotencyKeyOf(undefined, order.data) ?? `${await getDeviceId()}-${order.id}`;
    await api.post('/pos/orders', order.data, { headers: { 'Idempotency-Key': key } });
    const pendingOrders = get().pendingOrders.filter((other) => other !== order);
    set({ pendingOrders });
    await storage.set(ORDERS_KEY, JSON.stringify(pendingOrders)).catch(() => {});
  }

  return {
    isOnline: true,
    pendingOrders: [],

    initOfflineStore: async () => {
      // One that is unreadable stays on the device as it is.
      set({ pendingOrders: withIds(parsedJson(await storage.getSurely(ORDERS_KEY))) });
    },

    setOnline: (isOnline) => {
      const before = get().isOnline;
      set({ isOnline });
      if (isOnline && !before) void get().syncPendingOrders();
    },

    syncPendingOrders: async () => {
      if (syncing) return;
      syncing = true;
      for (const order of get().pendingOrders) {
        try {
          await sendOrder(order);
          console.log('[Offline] Synced order', order.id);
        } catch (error) {
          console.error('[Offline] Failed to sync order', order.id, error);
        }
      }
      syncing = false;
    },
  };
});
