import { create } from 'zustand';
import { parsedJson } from '../../platform/outsideData.ts';
import { storage } from '../../platform/storage.ts';
import { insist } from '../../platform/surely.ts';

const ORDER_KEY = 'pos_nav_order_v1';
const HIDDEN_KEY = 'pos_nav_hidden_v1';
const TOUCHED_KEY = 'pos_nav_hidden_touched_v1';
const CLEANED_KEY = 'pos_nav_hidden_mig2';

/** Earlier versions hid these by themselves; once, they are taken off the list. */
const HIDDEN_BY_EARLIER_VERSIONS = ['Inventory', 'Repairs', 'Appointments', 'Loyalty'];

interface NavConfigState {
  /** Keys of screens; empty: the default order. */
  order: readonly string[];
  /** Never holds "Settings". */
  hidden: readonly string[];
  /** Until somebody has hidden or shown an entry on this device, `hidden` doesn't apply. */
  hiddenTouched: boolean;
  loaded: boolean;
  load: () => Promise<void>;
  setOrder: (order: readonly string[]) => Promise<void>;
  setHidden: (hidden: readonly string[]) => Promise<void>;
}

function readKeys(stored: string | null): string[] {
  const keys = parsedJson(stored);
  return Array.isArray(keys) ? keys.filter((key) => typeof key === 'string') : [];
}

const hideable = (keys: readonly string[]): string[] => keys.filter((key) => key !== 'Settings');

const ignore = () => {};

function cleanOnce(hidden: readonly string[]): readonly string[] {
  const kept = hidden.filter((key) => !HIDDEN_BY_EARLIER_VERSIONS.includes(key));
  const changes: Record<string, string> = { [CLEANED_KEY]: '1' };
  if (kept.length < hidden.length) changes[HIDDEN_KEY] = JSON.stringify(kept);
  storage.change(changes).catch(ignore);
  return kept;
}

/** How the sidebar is laid out on this device. What cannot be stored holds until the next start. */
export const useNavConfigStore = create<NavConfigState>((set, get) => ({
  order: [],
  hidden: [],
  hiddenTouched: false,
  loaded: false,
  load: async () => {
    if (get().loaded) return;
    try {
      const [order, stored, touched, cleaned] = await Promise.all(
        [ORDER_KEY, HIDDEN_KEY, TOUCHED_KEY, CLEANED_KEY].map((key) => insist(() => storage.get(key))),
      );
      const hidden = hideable(readKeys(stored ?? null));
      set({
        order: readKeys(order ?? null),
        hidden: cleaned === '1' ? hidden : cleanOnce(hidden),
        hiddenTouched: touched === '1' || (!touched && Boolean(stored)),
        loaded: true,
      });
    } catch {
      set({ loaded: true });
    }
  },
  setOrder: async (order) => {
    set({ order });
    await storage.set(ORDER_KEY, JSON.stringify(order)).catch(ignore);
  },
  setHidden: async (keys) => {
    const hidden = hideable(keys);
    set({ hidden, hiddenTouched: true });
    await storage.change({ [HIDDEN_KEY]: JSON.stringify(hidden), [TOUCHED_KEY]: '1' }).catch(ignore);
  },
}));
