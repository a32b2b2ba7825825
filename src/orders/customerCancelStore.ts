import { create } from 'zustand';

/** Notices of orders that their customers cancelled. None are recognised yet. */
export const useCustomerCancelStore = create<{ entries: readonly { orderId: string }[]; reset: () => void }>((set) => ({
  entries: [],
  reset: () => set({ entries: [] }),
}));
