import { beforeEach, expect } from 'vitest';
import { orderArrives } from '../../../demo/arrivals.ts';
import { test } from '../../../fixtures/shop.ts';
import { useAuthStore } from '../../session/authStore.ts';
import type { OrderRecord } from './orderRecord.ts';
import { useOrdersStore } from './ordersStore.ts';

const store = useOrdersStore.getState;
beforeEach(() => useOrdersStore.setState(useOrdersStore.getInitialState()));

const signIn = () => useAuthStore.getState().loginWithPin('sandra', '1111');

test('a status change shows in every list, with what the service answered', async ({ service: { shop } }) => {
  await signIn();
  const { id } = orderArrives(shop, { source: 'KIOSK' });
  await Promise.all([store().fetchOnlineOrders(), store().fetchQrOrders()]);
  await store().updateOrderStatus(id, 'ACCEPTED', { estimatedMinutes: 20 });
  for (const list of [store().onlineOrders, store().qrOrders])
    expect(list.find((order) => order.id === id)).toMatchObject({
      status: 'ACCEPTED',
      estimatedReadyAt: expect.any(String),
    });
});

test('a refused, an unanswered and a misdirected change leave the lists alone', async ({ service: { shop } }) => {
  await signIn();
  const { id } = orderArrives(shop, { paymentMethod: 'card', paymentIntentId: undefined });
  await store().fetchOnlineOrders();
  const before = store().onlineOrders;
  await expect(store().updateOrderStatus(id, 'ACCEPTED')).rejects.toMatchObject({ response: { status: 409 } });
  shop.failures.push({ kind: 'lost' });
  await expect(store().updateOrderStatus(id, 'REJECTED')).rejects.toMatchObject({ response: undefined });
  await store().fetchOnlineOrders();
  expect(store().onlineOrders).toBe(before);

  shop.failures = [];
  expect(await store().fetchOrderStatus(id)).toBe('REJECTED');
  expect(store().onlineOrders.find((order) => order.id === id)?.status).toBe('REJECTED');
  expect((await store().fetchOrderFull(id))?.items?.length).toBeGreaterThan(0);
});

test('a reload without news redraws nothing, and takes back what only this register believed', async ({
  service: { shop },
}) => {
  await signIn();
  const { id } = orderArrives(shop);
  await store().fetchOnlineOrders();
  const { onlineOrders } = store();
  await store().fetchOnlineOrders();
  expect(store().onlineOrders).toBe(onlineOrders);
  store().updateOrder({ id, status: 'READY' });
  await store().fetchOnlineOrders();
  expect(store().onlineOrders.find((order) => order.id === id)?.status).toBe('SUBMITTED');
});

test('a partial update keeps the fields that it lacks, and adds no unknown order', () => {
  store().addPosOrder({ id: '1', status: 'READY', tableNumber: '5' });
  store().addPosOrder({ id: '2' });
  store().updateOrder({ id: '1', status: 'COMPLETED' });
  store().addPosOrder({ id: '1', note: 'warm' });
  store().updateOrder({ id: '3' });
  expect(store().posOrders).toEqual([{ id: '2' }, { id: '1', status: 'COMPLETED', tableNumber: '5', note: 'warm' }]);
});

test('the popup shows one order after the other, each once', () => {
  const shown = () => [store().pendingOverlay, ...store().overlayQueue].map((order) => order?.id);
  const [first, second, third] = ['1', '2', '3'].map((id): OrderRecord => ({ id }));
  for (const order of [first, second, first, third, second]) if (order) store().showOverlay(order);
  expect(shown()).toEqual(['1', '2', '3']);
  store().dismissOverlay('2');
  store().dismissOverlay('1');
  store().dismissOverlay('1');
  expect(shown()).toEqual(['2', '3']);
  expect(['3', '3', '2'].map((id) => store().removeOverlayOrder(id))).toEqual(['queued', 'none', 'current']);
  expect(shown()).toEqual([undefined]);
});
