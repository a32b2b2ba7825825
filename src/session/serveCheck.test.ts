/*
 * Checks when a ticket served by somebody else is reported, and when the check gives null so that
 * work goes on. The noted table binding and the online flag outlive a single test, so they are put
 * back after each one.
 */
import { afterEach, expect, vi } from 'vitest';
import type { Shop } from '../../demo/shop.ts';
import { test } from '../../fixtures/shop.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { useAuthStore } from './authStore.ts';
import { findServeBlock, noteServeSupport, tableBindingSupport } from './serveCheck.ts';

afterEach(() => {
  vi.useRealTimers();
  noteServeSupport({ canServe: true });
  useOfflineQueueStore.setState({ isOnline: true });
});

const signIn = ({ staff }: Shop, id: string) =>
  useAuthStore.getState().loginWithPin(id, staff.find((member) => member.id === id)?.pin ?? '');

test('a ticket that a colleague took over meanwhile is noticed; where nobody can say, work goes on', async ({
  service: { shop },
}) => {
  await signIn(shop, 'noah');
  const ticket = shop.orders.find(({ tableNumber }) => tableNumber === '3');
  const find = () => findServeBlock({ id: ticket?.id ?? '' });
  expect(await find()).toMatchObject({ canServe: false, servedByName: 'Aylin Demir', tableNumber: '3' });
  // The order's own `canServe` decides here, before the service is considered.
  expect(await findServeBlock({ id: ticket?.id ?? '', canServe: true })).toBeNull();

  shop.failures = [{ kind: 'refuse', path: 'GET /pos/orders/', status: 500 }];
  expect(await find()).toBeNull();
  shop.failures = [];
  // Up to the length check below no request may be added: first the register is offline, then the
  // service counts as binding no tables.
  const asked = shop.requests.length;
  useOfflineQueueStore.setState({ isOnline: false });
  expect(await find()).toBeNull();
  useOfflineQueueStore.setState({ isOnline: true });
  // Only the first record of a list counts, so the second one's `canServe` changes nothing.
  noteServeSupport([{ number: '1' }, { canServe: true }]);
  expect(await find()).toBeNull();
  expect(shop.requests).toHaveLength(asked);
  await signIn(shop, 'sandra');
  // With the binding noted again, the null can no longer come from its absence.
  noteServeSupport({ canServe: true });
  expect(await find()).toBeNull();
});

test('a service without bound tables is asked again after ten minutes', () => {
  vi.useFakeTimers({ now: 0, toFake: ['Date'] });
  noteServeSupport([{ number: '1' }]);
  // An empty list has no first record and leaves the earlier note and its time untouched.
  noteServeSupport([]);
  // The limit itself still counts as "no"; one millisecond more lets the note expire.
  vi.setSystemTime(600_000);
  expect(tableBindingSupport()).toBe('no');
  vi.setSystemTime(600_001);
  expect(tableBindingSupport()).toBe('unknown');
});
