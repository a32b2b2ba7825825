import { create } from 'zustand';
import type { KitchenReadyEvent } from '../service/realtime.ts';

interface KitchenReadyState {
  entries: readonly { id: string; receivedAt: number; payload: KitchenReadyEvent }[];
  push: (payload: KitchenReadyEvent) => void;
  reset: () => void;
}

/** What the kitchen has finished. The notices are not shown yet, so none are kept. */
export const useKitchenReadyStore = create<KitchenReadyState>((set) => ({
  entries: [],
  push: () => {},
  reset: () => set({ entries: [] }),
}));
