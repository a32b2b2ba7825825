import { create } from 'zustand';
import { now as clockNow } from '../../platform/clock.ts';
import type { KitchenReadyEvent } from '../../service/realtime.ts';

export const KITCHEN_READY_TTL_MS = 90000;
const MOST_KEPT = 20;

export interface KitchenReadyEntry {
  id: string;
  receivedAt: number;
  payload: KitchenReadyEvent;
}

interface KitchenReadyState {
  /** The newest first. */
  entries: readonly KitchenReadyEntry[];
  push: (payload: KitchenReadyEvent) => void;
  dismiss: (id: string) => void;
  clearExpired: (now?: number) => void;
  reset: () => void;
}

let count = 0;

const isCurrent =
  (now: number) =>
  ({ receivedAt }: KitchenReadyEntry): boolean =>
    now - receivedAt < KITCHEN_READY_TTL_MS;

/** Whether an older notice still tells something beside a newer one. */
function outlives(older: KitchenReadyEvent, newer: KitchenReadyEvent): boolean {
  if (older.orderId !== newer.orderId) return true;
  if (newer.complete) return false;
  return !!older.complete || (older.stationLabel || '') !== (newer.stationLabel || '');
}

/** What the kitchen has finished and nobody has fetched yet, for a minute and a half. */
export const useKitchenReadyStore = create<KitchenReadyState>((set) => ({
  entries: [],
  push: (payload) => {
    const receivedAt = clockNow();
    count += 1;
    const id = [payload.orderId || 'o', payload.ticketId || payload.batchNo || 'x', receivedAt, count].join(':');
    set(({ entries }) => {
      const others = entries.filter(isCurrent(receivedAt)).filter((entry) => outlives(entry.payload, payload));
      return { entries: [{ id, receivedAt, payload }, ...others].slice(0, MOST_KEPT) };
    });
  },
  dismiss: (id) => set(({ entries }) => ({ entries: entries.filter((entry) => entry.id !== id) })),
  clearExpired: (now = clockNow()) =>
    set((state) => {
      const entries = state.entries.filter(isCurrent(now));
      return entries.length < state.entries.length ? { entries } : state;
    }),
  reset: () => set({ entries: [] }),
}));
