import { create } from 'zustand';
import type { CustomerCancelEntry } from './cancelNotice.ts';

interface CustomerCancelState {
  /** The oldest first; one for each order. */
  entries: readonly CustomerCancelEntry[];
  push: (entry: CustomerCancelEntry) => void;
  /** False when the notice is gone. */
  update: (orderId: string, patch: Partial<CustomerCancelEntry>) => boolean;
  dismiss: (orderId: string) => void;
  reset: () => void;
}

/** The cancellations by customers that nobody has acknowledged yet. */
export const useCustomerCancelStore = create<CustomerCancelState>((set, get) => {
  const isListed = (orderId: string) => get().entries.some((entry) => entry.orderId === orderId);
  return {
    entries: [],
    push: (entry) => {
      if (!isListed(entry.orderId)) set(({ entries }) => ({ entries: [...entries, entry] }));
    },
    update: (orderId, patch) => {
      if (!isListed(orderId)) return false;
      set(({ entries }) => ({
        entries: entries.map((entry) => (entry.orderId === orderId ? { ...entry, ...patch } : entry)),
      }));
      return true;
    },
    dismiss: (orderId) => set(({ entries }) => ({ entries: entries.filter((entry) => entry.orderId !== orderId) })),
    reset: () => set({ entries: [] }),
  };
});
