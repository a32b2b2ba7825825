import { afterEach, beforeEach, expect, vi } from 'vitest';
import { messageArrives, orderArrives, orderCancelled } from '../../demo/arrivals.ts';
import { test } from '../../fixtures/shop.ts';
import { fillHooks } from '../app/wiring.ts';
import { soundModule } from '../platform/modules/sound.ts';
import { useNoticeStore } from '../platform/notices.ts';
import { useOrdersStore } from '../service/orders/ordersStore.ts';
import { getSocket } from '../service/realtime.ts';
import { useAuthStore } from '../session/authStore.ts';
import { fetchAndCheckOrders } from './incomingOrders.ts';

fillHooks();
const orders = useOrdersStore.getState;
const waiting = () => [orders().pendingOverlay, ...orders().overlayQueue].flatMap((order) => order?.id ?? []);
let rings = 0;

beforeEach(() => {
  rings = 0;
  soundModule.register({ playAlert: () => rings++, playRingtone: () => {}, stopSound: () => {} });
  useOrdersStore.setState(useOrdersStore.getInitialState());
});
afterEach(() => useAuthStore.getState().logout());

async function signIn() {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  await vi.waitFor(() => expect([getSocket()?.connected, orders().isLoadingOnline]).toEqual([true, false]));
  await vi.waitFor(() => expect(orders().posOrders.length).toBeGreaterThan(0));
}

test('at the sign-in, the orders that still wait are shown, the oldest first', async ({ service: { shop } }) => {
  const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000).toISOString();
  const forgotten = orderArrives(shop, { createdAt: minutesAgo(180) });
  const older = orderArrives(shop, { createdAt: minutesAgo(20) });
  const newer = orderArrives(shop, { createdAt: minutesAgo(5) });
  const preOrder = orderArrives(shop, { createdAt: minutesAgo(600), scheduledFor: minutesAgo(-60) });
  orderArrives(shop, { source: 'KIOSK' });
  orderArrives(shop, { paymentMethod: 'card', paymentIntentId: undefined });
  await signIn();
  expect(waiting()).toEqual([preOrder.id, older.id, newer.id]);
  await vi.waitFor(() => expect(orders().onlineOrders.map(({ id }) => id)).toContain(forgotten.id));
  expect(rings).toBeGreaterThan(0);
});

test('an order that waits at the sign-in is shown by a register whose clock is a day ahead', async ({
  service: { shop },
}) => {
  const { id } = orderArrives(shop);
  const { now } = Date;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() + 86_400_000);
  await signIn();
  await vi.waitFor(() => expect(waiting()).toEqual([id]));
  clock.mockRestore();
});

test('an order that no event has told of is found, a card order once it is paid', async ({ service: { shop } }) => {
  await signIn();
  const emit = vi.spyOn(shop.events, 'emit').mockReturnValue(true);
  const unpaid = orderArrives(shop, { paymentMethod: 'card', paymentIntentId: undefined });
  const kiosk = orderArrives(shop, { source: 'KIOSK' });
  await fetchAndCheckOrders();
  expect([waiting(), orders().qrOrders.map(({ id }) => id)]).toEqual([[], [kiosk.id]]);
  unpaid.paymentIntentId = 'paid';
  await fetchAndCheckOrders();
  orders().dismissOverlay(unpaid.id);
  await fetchAndCheckOrders();
  expect([waiting(), orders().onlineOrders.map(({ id }) => id)]).toEqual([[], [unpaid.id]]);
  emit.mockRestore();
});

test('a guest who pays by card while somebody signs in is announced once the card is through', async ({
  service: { shop },
}) => {
  const order = orderArrives(shop, { paymentMethod: 'card', paymentIntentId: undefined });
  await signIn();
  expect(waiting()).toEqual([]);
  order.paymentIntentId = 'paid';
  await fetchAndCheckOrders();
  expect(waiting()).toEqual([order.id]);
});

test('events bring orders to their lists, and only the online shop opens the popup', async ({ service: { shop } }) => {
  await signIn();
  const kiosk = orderArrives(shop, { source: 'KIOSK' });
  await vi.waitFor(() => expect(orders().qrOrders.map(({ id }) => id)).toEqual([kiosk.id]));
  await vi.waitFor(() => expect(rings).toBe(1));
  expect(waiting()).toEqual([]);
  const web = orderArrives(shop);
  await vi.waitFor(() => expect(waiting()).toEqual([web.id]));
  orderCancelled(shop, web);
  await vi.waitFor(() => expect(orders().onlineOrders.find(({ id }) => id === web.id)?.status).toBe('CANCELLED'));
});

test('after a start without connection, nothing old is announced as new', async ({ service: { shop } }) => {
  const old = orderArrives(shop, { createdAt: '2020-01-01T10:00:00Z' });
  shop.failures.push({ kind: 'unreachable', path: 'GET /owner/orders?customerCancelledDays', times: 1 });
  await signIn();
  await fetchAndCheckOrders();
  expect([waiting(), orders().onlineOrders.map(({ id }) => id)]).toEqual([[], [old.id]]);
});

test('what arrives after the sign-out is left for the next person', async ({ service: { shop } }) => {
  await signIn();
  vi.spyOn(shop.events, 'emit').mockReturnValue(true);
  orderArrives(shop);
  const checking = fetchAndCheckOrders();
  await useAuthStore.getState().logout();
  await checking;
  expect(waiting()).toEqual([]);
});

test('what a guest cancels while nobody is signed in waits in no popup any more', async ({ service: { shop } }) => {
  const order = orderArrives(shop);
  await signIn();
  await vi.waitFor(() => expect(waiting()).toEqual([order.id]));
  await useAuthStore.getState().logout();
  orderCancelled(shop, order);
  await signIn();
  await vi.waitFor(() => expect(waiting()).toEqual([]));
});

test('a message is announced with its sender, once', async ({ service: { shop } }) => {
  await signIn();
  messageArrives(shop);
  await vi.waitFor(() => expect(orders().unreadChatCount).toBe(1));
  const [toast, ...others] = useNoticeStore.getState().toasts;
  expect([toast?.text, others]).toEqual([`Neue Nachricht von ${shop.chats.at(-1)?.customer.name}`, []]);
});
