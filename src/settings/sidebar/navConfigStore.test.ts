/*
 * Checks how the sidebar's hidden list is read, cleaned and stored on the device, and in the end
 * how it is turned into what is really hidden. The steps share one storage and one store, so each
 * load first puts both back.
 */
import { expect, vi } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { host } from '../../platform/host.ts';
import { storage } from '../../platform/storage.ts';
import { useNavConfigStore } from './navConfigStore.ts';
import { resolveEffectiveHidden } from './navRules.ts';

const HIDDEN = 'pos_nav_hidden_v1';
const TOUCHED = 'pos_nav_hidden_touched_v1';
const CLEANED = 'pos_nav_hidden_mig2';

/**
 * Resets the three keys, then lays the given ones over them. The store must go back to its first
 * state too, since load returns at once when loaded is true.
 */
async function load(stored: Record<string, string>) {
  await storage.change({ [HIDDEN]: null, [TOUCHED]: null, [CLEANED]: null, ...stored });
  useNavConfigStore.setState(useNavConfigStore.getInitialState(), true);
  await useNavConfigStore.getState().load();
  const { hidden, hiddenTouched } = useNavConfigStore.getState();
  return { hidden, hiddenTouched };
}

test('a hidden list from before the flag counts as changed by hand, and is cleaned once', async ({ service }) => {
  expect(service).toBeDefined();
  expect(await load({})).toEqual({ hidden: [], hiddenTouched: false });
  // Of the four, 7 is no string, Settings can't be hidden and Inventory is cleaned off, which
  // leaves Customers.
  const stored = JSON.stringify(['Inventory', 'Customers', 'Settings', 7]);
  expect(await load({ [HIDDEN]: stored })).toEqual({ hidden: ['Customers'], hiddenTouched: true });
  await vi.waitFor(async () => expect(await storage.get(CLEANED)).toBe('1'));
  expect(await storage.get(HIDDEN)).toBe('["Customers"]');
  // One failed read mustn't cost the list. As the cleaning is marked as done, Inventory now stays
  // hidden.
  vi.spyOn(host(), 'read').mockRejectedValueOnce(new Error('disk'));
  expect(await load({ [HIDDEN]: '["Inventory"]', [CLEANED]: '1' })).toMatchObject({ hidden: ['Inventory'] });
  // Unreadable text counts as an empty list, while the touched flag still holds.
  expect(await load({ [HIDDEN]: 'broken', [TOUCHED]: '1' })).toEqual({ hidden: [], hiddenTouched: true });

  const { setHidden } = useNavConfigStore.getState();
  await setHidden(['Settings', 'Orders']);
  expect([await storage.get(HIDDEN), await storage.get(TOUCHED)]).toEqual(['["Orders"]', '1']);
  expect(resolveEffectiveHidden(['Orders', 'Inventory'], true, 'food').toSorted()).toEqual([
    'Appointments',
    'Inventory',
    'Orders',
    'Purchases',
    'Repairs',
  ]);
});
