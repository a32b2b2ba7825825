/*
 * Holds the choices made for this device in the settings store and keeps them in its storage. One
 * table says for each choice under which key it lies and how its text is read and written, and
 * both loading and changing go through it. changeDevice sets the state first and writes
 * afterwards. The names it has changed are remembered, so that a read ending later cannot undo an
 * edit.
 */
import { useCartStore } from '../../cart/cartStore.ts';
import { storage } from '../../platform/storage.ts';
import { getDeviceId } from '../../service/deviceIdentity.ts';
import { SCREENSAVER_DELAY_KEY, SCREENSAVER_ENABLED_KEY } from '../../session/screensaver/screensaverConfig.ts';
import type { Slice } from '../slice.ts';

interface DeviceChoices {
  /** Of a new sale; the one in the cart keeps its own. */
  defaultOrderType: 'DINE_IN' | 'PICKUP';
  posViewMode: 'grid' | 'squares';
  tablesViewMode: 'grid' | 'layout';
  screensaverEnabled: boolean;
  /** Seconds, as typed. */
  screensaverDelay: string;
  pagerEnabled: boolean;
}

/** What this device is set to. Each change is stored at once. */
export interface DeviceSettings extends DeviceChoices {
  deviceId: string;
  loadDeviceSettings: () => Promise<void>;
  changeDevice: (changes: Partial<DeviceChoices>) => void;
}

interface Kept<Value> {
  key: string;
  /** Undefined for what means nothing here. */
  read: (text: string) => Value | undefined;
  write: (value: Value) => Promise<void>;
}

const oneOf = <Value extends string>(key: string, ...values: Value[]): Kept<Value> => ({
  key,
  // Finding the value in the list, instead of casting the text, is what turns an unknown text into
  // undefined.
  read: (text) => values.find((value) => value === text),
  write: (value) => storage.set(key, value),
});

const onOrOff = (key: string): Kept<boolean> => ({
  key,
  read: (text) => text === 'true',
  write: (on) => storage.set(key, String(on)),
});

/**
 * In seconds. A shorter delay stands in the state but is not written, so the next load brings back
 * the last one that was long enough.
 */
const SHORTEST_DELAY = 5;

const kept: { [Name in keyof DeviceChoices]: Kept<DeviceChoices[Name]> } = {
  defaultOrderType: {
    ...oneOf('pos_default_fulfillment', 'DINE_IN', 'PICKUP'),
    // Replaces the write that oneOf brings along: the cart store is given the choice, while
    // reading still goes by the key above.
    write: (type) => useCartStore.getState().setDefaultFulfillment(type),
  },
  posViewMode: oneOf('pos_view_mode', 'grid', 'squares'),
  tablesViewMode: oneOf('pos_tables_view_mode', 'grid', 'layout'),
  screensaverEnabled: onOrOff(SCREENSAVER_ENABLED_KEY),
  screensaverDelay: {
    key: SCREENSAVER_DELAY_KEY,
    read: (text) => text || undefined,
    // Whoever types "30" has typed "3" before.
    write: async (text) => {
      // Going through Number tidies the text, so "045" is stored as "45". An empty text counts as
      // 0 and is not written.
      if (Number(text) >= SHORTEST_DELAY) await storage.set(SCREENSAVER_DELAY_KEY, String(Number(text)));
    },
  },
  pagerEnabled: onOrOff('pos_pager_enabled'),
};
const names = Object.keys(kept) as (keyof DeviceChoices)[];

const ignore = () => {};

export const deviceSettings: Slice<DeviceSettings> = (set) => {
  /** What somebody changed before it was read stays as it is. */
  const changed = new Set<string>();

  const load = async <Name extends keyof DeviceChoices>(name: Name) => {
    const text = await storage.get(kept[name].key);
    const value = text === null ? undefined : kept[name].read(text);
    // Asked only after the storage has answered, because an edit may have come in during the wait.
    if (value !== undefined && !changed.has(name)) set({ [name]: value });
  };
  const store = <Name extends keyof DeviceChoices>(name: Name, value: DeviceChoices[Name] | undefined) => {
    changed.add(name);
    // A failed write is passed over; the choice still holds in the state.
    if (value !== undefined) kept[name].write(value).catch(ignore);
  };

  return {
    defaultOrderType: 'DINE_IN',
    posViewMode: 'grid',
    tablesViewMode: 'grid',
    screensaverEnabled: true,
    screensaverDelay: '60',
    pagerEnabled: false,
    deviceId: '',

    loadDeviceSettings: async () => {
      // A read that fails leaves its own default standing and does not hold up the others. The
      // promise resolves either way.
      await Promise.allSettled([...names.map(load), getDeviceId().then((deviceId) => set({ deviceId }))]);
    },
    changeDevice: (changes) => {
      set(changes);
      // Runs in the same go as the set above, so no read can end between the new state and its
      // mark in changed.
      for (const name of names) if (name in changes) store(name, changes[name]);
    },
  };
};
