import { afterEach, expect } from 'vitest';
import { orderArrives, orderCancelled } from '../../../demo/arrivals.ts';
import { addsToTable, opensTable } from '../../../demo/staff/handheld.ts';
import { alert, until } from '../../../fixtures/checkout.ts';
import { quickClock } from '../../../fixtures/quickClock.ts';
import { test } from '../../../fixtures/shop.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { now, setClock } from '../../platform/clock.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import { connectSocket, disconnectSocket } from '../../service/realtime.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { KITCHEN_COLUMNS, orderedSince, ordersIn } from './kitchenColumns.ts';
import { createKitchenVisit } from './kitchenVisit.ts';
import { handleStatusChange } from './orderSteps.ts';

afterEach(() => {
  disconnectSocket();
  setClock();
});

/** The display is open and hears what happens. */
async function openDisplay() {
  useNoticeStore.setState({ alerts: [] });
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  connectSocket(useAuthStore.getState().token ?? '');
  const visit = createKitchenVisit();
  const close = visit.open();
  await until(() => expect(visit.store.getState().orders).not.toEqual([]));
  const statusOf = (id: string) => visit.store.getState().orders.find((order) => order.id === id)?.status;
  return { visit, close, statusOf };
}

test('the display follows what happens, and has all of it after a gap', async ({ service: { shop } }) => {
  const { visit, close, statusOf } = await openDisplay();
  const heard = orderArrives(shop, { source: 'QR' });
  await until(() => expect(statusOf(heard.id)).toBe('SUBMITTED'));
  orderCancelled(shop, heard);
  await until(() => expect(statusOf(heard.id)).toBe('CANCELLED'));

  disconnectSocket();
  shop.failures = [{ kind: 'unreachable' }];
  const missed = orderArrives(shop, { source: 'QR' });
  await visit.refresh();
  const { cutOffSince, orders } = visit.store.getState();
  expect([cutOffSince, orders.length > 0, statusOf(missed.id)]).toEqual([expect.any(Number), true, undefined]);

  shop.failures = [];
  connectSocket(useAuthStore.getState().token ?? '');
  await until(() => expect(statusOf(missed.id)).toBe('SUBMITTED'));
  expect(visit.store.getState().cutOffSince).toBeNull();
  close();
});

test('the kitchen reads dishes in the language of the screen, one by one and together', async ({
  service: { shop },
}) => {
  useLanguageStore.setState({ language: 'fr' });
  const { visit, close } = await openDisplay();
  visit.show('summary');
  await until(() => expect(visit.store.getState().summary).toBeTruthy());
  const { orders, summary } = visit.store.getState();
  const listed = orders.flatMap(({ items }) => items ?? []);
  expect(shop.orders.flatMap(({ items }) => items.map((line) => line.productName))).toContain('Schale');
  for (const dishes of [listed, summary?.rows]) expect(dishes?.map((dish) => dish.productName)).toContain('Renversé');
  visit.show('orders');
  close();
  useLanguageStore.setState(useLanguageStore.getInitialState());
});

test('on a line that says nothing the display tells within ten seconds since when', async ({ service: { shop } }) => {
  setClock(quickClock(10));
  const { visit, close } = await openDisplay();
  shop.failures = [{ kind: 'silent' }];
  const silentSince = now();
  await until(() => expect(visit.store.getState().cutOffSince).not.toBeNull());
  const { cutOffSince } = visit.store.getState();
  expect(now() - silentSince).toBeLessThan(13000); // a busy machine is late
  expect(cutOffSince).toBeLessThanOrEqual(silentSince + 1000);
  close();
});

test('a course that is called shows on the display, also where all courses have printed at once', async ({
  service: { shop },
}) => {
  const ticket = shop.orders.find(({ ticketStatus }) => ticketStatus === 'SAVED');
  Object.assign(ticket?.items[0] ?? {}, { course: 2 });
  const { visit, close } = await openDisplay();
  await api.post(`/owner/kds/orders/${ticket?.id}/course/2/fire`, {});
  const called = () => visit.store.getState().orders.find(({ id }) => id === ticket?.id)?.firedCourses;
  await until(() => expect(called()).toEqual([2]));
  close();
});

test('a display that has not heard of the orders yet does not say that there are none', async ({
  service: { shop },
}) => {
  shop.failures = [{ kind: 'unreachable' }];
  const visit = createKitchenVisit();
  const close = visit.open();
  await until(() => expect(visit.store.getState().cutOffSince).not.toBeNull());
  expect(visit.store.getState()).toMatchObject({ isLoaded: false, orders: [] });
  close();
});

test('an order moves on once a tap, and not off the display before it is paid', async ({ service: { shop } }) => {
  const { id } = orderArrives(shop, { source: 'QR', paymentMethod: 'at_store' });
  const { visit, close, statusOf } = await openDisplay();
  const move = (status: string) => {
    const order = visit.store.getState().orders.find((each) => each.id === id);
    return order && handleStatusChange(order, status, visit, () => {});
  };
  await Promise.all([move('PREPARING'), move('COMPLETED')]);
  expect([statusOf(id), alert()]).toEqual(['PREPARING', undefined]);
  await move('READY');
  await move('COMPLETED');
  expect([statusOf(id), alert()?.title]).toEqual(['READY', 'Noch nicht bezahlt']);
  close();
});

test('what a table orders after "Start" makes its order new again, until that is started too', async ({
  service: { shop },
}) => {
  const first = opensTable(shop, [['tagessuppe', 1]]);
  const { visit, close } = await openDisplay();
  const shown = () => {
    const { orders, started } = visit.store.getState();
    const order = orders.find(({ id }) => id === first?.id);
    const column = KITCHEN_COLUMNS.find((each) => order && ordersIn(each, orders, started).includes(order));
    const dishes = order && orderedSince(order, started).map(({ quantity, productId }) => `${quantity} ${productId}`);
    return [column?.key, dishes];
  };
  const start = async () => {
    const order = visit.store.getState().orders.find(({ id }) => id === first?.id);
    if (order) await handleStatusChange(order, 'PREPARING', visit, () => {});
  };
  expect(shown()).toEqual(['new', []]);
  await start();
  expect(shown()).toEqual(['preparing', []]);
  close();

  // The kitchen looks at something else meanwhile.
  addsToTable(shop, [['tagessuppe', 2]]);
  const stop = visit.open();
  await until(() => expect(shown()).toEqual(['new', ['2 tagessuppe']]));
  expect(first?.status).toBe('PREPARING');
  await start();
  await visit.refresh();
  expect(shown()).toEqual(['preparing', []]);
  stop();
});
