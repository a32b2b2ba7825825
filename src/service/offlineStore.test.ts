import { beforeEach, expect, vi } from 'vitest';
import { sampleSale } from '../../demo/sampleSale.ts';
import { test } from '../../fixtures/shop.ts';
import { credentials } from '../platform/credentials.ts';
import { storage } from '../platform/storage.ts';
import { useOfflineStore } from './offlineStore.ts';

const { initOfflineStore, setOnline, syncPendingOrders } = useOfflineStore.getState();
const pending = () => useOfflineStore.getState().pendingOrders.map(({ id }) => id);
const order = (id: string, data: unknown) => ({ id, data, createdAt: '2025-11-03T09:00:00.000Z' });

beforeEach(() => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  useOfflineStore.setState({ isOnline: true, pendingOrders: [] });
});

test('orders of an earlier version are booked once when the connection comes back', async ({ service: { shop } }) => {
  shop.sessions.t1 = 'sandra';
  shop.orders = [];
  await credentials.set('auth_token', 't1');
  const orders = [
    order('offline-1', { items: [] }),
    order('offline-2', sampleSale(shop)),
    order('offline-3', sampleSale(shop, undefined, { clientId: 'c3' })),
  ];
  await storage.set('pending_orders', JSON.stringify(orders));
  await initOfflineStore();
  setOnline(true);
  expect(shop.orders).toEqual([]);

  setOnline(false);
  setOnline(true);
  setOnline(false);
  setOnline(true);
  await vi.waitFor(async () => expect(await storage.get('pending_orders')).toBe(JSON.stringify(orders.slice(0, 1))));
  expect([pending(), shop.orders.length]).toEqual([['offline-1'], 2]);

  // The register had died after the first answer: the service knows the orders by their keys.
  useOfflineStore.setState({ pendingOrders: orders.slice(1) });
  await syncPendingOrders();
  expect([pending(), shop.orders.length]).toEqual([[], 2]);
});

test('what is no list of orders stays where it is', async ({ service: _ }) => {
  await storage.set('pending_orders', '{"id":1}');
  await initOfflineStore();
  await syncPendingOrders();
  expect([pending(), await storage.get('pending_orders')]).toEqual([[], '{"id":1}']);
});
