/*
 * Checks which entries shownNavItems lets through, and in which order, for one set of inputs that
 * each test changes in part. Expected lists are made from NAV_ITEMS itself, so a new entry counts
 * as shown unless a test names it.
 */
import { afterEach, expect, test } from 'vitest';
import { NAV_ITEMS } from '../../settings/sidebar/navItems.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { shownNavItems } from './shownNavItems.ts';

const { features } = useFeaturesStore.getInitialState();
const given = {
  config: { order: [] as string[], hidden: [] as string[], hiddenTouched: false },
  mode: 'food',
  features,
  known: false,
  callersAvailable: false,
};
/**
 * The change is laid over the top level only: a test that passes config or features has to give
 * the whole object.
 */
const keys = (change: Partial<typeof given>) => shownNavItems({ ...given, ...change }).map(({ key }) => key);
const all = NAV_ITEMS.map(({ key }) => key);
const without = (...left: string[]) => all.filter((key) => !left.includes(key));

// The features store outlives a test, and the jeweller's settings would otherwise leak into the
// next one.
afterEach(() => useFeaturesStore.getState().reset());

test('a location sees what it may use until the service says that it uses it not', () => {
  const inFood = ['Inventory', 'Repairs', 'Appointments', 'Purchases', 'Callers'];
  expect(keys({})).toEqual(without(...inFood));
  expect(keys({ known: true })).toEqual(without(...inFood, 'Reservations', 'Loyalty', 'CustomerCards'));
  // Chat off hides Messages although known is still false; slice(0, -1) takes "Callers" off the
  // list of missing entries, as a source is available now.
  expect(keys({ features: { ...features, chat: false }, callersAvailable: true })).toEqual(
    without(...inFood.slice(0, -1), 'Messages'),
  );
});

test('a jeweller buys; no shop has tables', () => {
  // jewelryMode goes into the store because shownNavItems hands its rules just the mode, not the
  // features.
  useFeaturesStore.setState({ ok: true, features: { ...features, jewelryMode: true } });
  expect(keys({ mode: 'retail' })).toEqual(
    without('Tables', 'KDS', 'Reservations', 'Appointments', 'Loyalty', 'Callers'),
  );
});

test('entries follow the chosen order, and those hidden by hand are gone, except the settings', () => {
  // "Gone" is no entry and is skipped, so "POS" moves up to second place; "Customers" is hidden,
  // which leaves "CustomerCards" third.
  const config = { order: ['Orders', 'Gone', 'POS'], hidden: ['Customers', 'Settings'], hiddenTouched: true };
  const shown = keys({ config });
  expect(shown.slice(0, 3)).toEqual(['Orders', 'POS', 'CustomerCards']);
  expect(shown).not.toContain('Customers');
  expect(shown.at(-1)).toBe('Settings');
  expect(keys({ config: { ...config, hiddenTouched: false } })).toContain('Customers');
});
