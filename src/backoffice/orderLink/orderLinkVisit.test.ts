import { beforeEach, expect, vi } from 'vitest';
import { fail } from '../../../demo/requests/failures.ts';
import { sampleSale } from '../../../demo/sampleSale.ts';
import type { Shop } from '../../../demo/shop.ts';
import { startCart, toasts } from '../../../fixtures/cart.ts';
import { alert, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useCartStore } from '../../cart/cartStore.ts';
import { now } from '../../platform/clock.ts';
import { api } from '../../service/api.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import type { Job } from '../jobs/jobRecord.ts';
import { createJobsVisit } from '../jobs/jobsVisit.ts';
import { chargeInCart } from './chargedLine.ts';
import { createOrderLinkVisit } from './orderLinkVisit.ts';
import { clearPendingOrderLink, getPendingOrderLink, setPendingOrderLink } from './pendingOrderLink.ts';

/** Of the necklace that has arrived. */
const line = { productId: 'manual-1', name: 'Sonderbestellung SB-207' };

/** A line for the necklace went into the cart a moment ago, and its screen is open again. */
function openScreen() {
  const pending = { kind: 'so', id: 'special-207', number: 'SB-207', ts: serviceNow() - 1000, line } as const;
  setPendingOrderLink(pending);
  const repairs = createJobsVisit<Job>({ path: '/pos/repairs', listName: 'repairs', logName: 'Repairs', texts: [] });
  const specialOrders = createJobsVisit<Job>({
    path: '/pos/special-orders',
    listName: 'specialOrders',
    logName: 'Special orders',
    texts: [],
  });
  const printCompletion = vi.fn();
  const link = createOrderLinkVisit({ repairs, specialOrders, printCompletion });
  repairs.open();
  specialOrders.open();
  link.open();
  return { link, repairs, specialOrders, printCompletion, offer: () => link.store.getState().offer };
}

/** A till sells something else, or what is paid here. */
async function sell(items?: object[], cents = 0): Promise<string> {
  const body = sampleSale(books);
  const payments = body.payments?.map((payment) => ({ ...payment, amountCents: cents }));
  const taxCents = Math.round((cents * 8.1) / 108.1);
  const own = { ...body, items, payments, totalCents: cents, subtotalCents: cents, taxCents };
  return (await api.post<{ id: string }>('/pos/orders', items ? own : body)).data.id;
}
let books: Shop;

const soldLine = (name: string, cents: number, productId: string | null = null) => ({
  productId,
  productName: name,
  quantity: 1,
  unitBasePriceCents: cents,
  lineSubtotalCents: cents,
  taxRatePercent: 8.1,
});

beforeEach<{ service: { shop: Shop } }>(async ({ service }) => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  books = service.shop;
  startPayments();
  startCart();
  useOrdersStore.setState(useOrdersStore.getInitialState());
  clearPendingOrderLink();
  await signIn(books);
});

test('the sale that holds the line is offered, though others were served since', async ({ service: { shop } }) => {
  const { link, specialOrders, offer } = openScreen();
  await specialOrders.load();
  const own = await sell([soldLine(line.name, 60000, line.productId)], 60000);
  await sell();
  await useOrdersStore.getState().fetchPosOrders();
  await until(() => expect(offer()).toMatchObject({ orderId: own, targetNumber: 'SB-207' }));

  // The answer is lost: the next press must not do it twice.
  fail(shop, { kind: 'lost', path: '/pickup', times: 1 });
  await link.confirmLink();
  expect(alert()?.text).toBe('Fehler');
  press('OK');
  await link.confirmLink();
  expect(alert()?.text).toBe('Bon verknüpft — als abgeholt markiert.');
  expect([offer(), getPendingOrderLink()]).toEqual([null, null]);
  expect(shop.specialOrders.find(({ id }) => id === 'special-207')).toMatchObject({
    status: 'PICKED_UP',
    orderId: own,
  });
});

test('it is found by a register whose clock is an hour ahead', async () => {
  const { now: right } = Date;
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => right() + 3_600_000);
  await useOrdersStore.getState().fetchPosOrders();
  const { specialOrders, offer } = openScreen();
  await specialOrders.load();
  const own = await sell([soldLine(line.name, 60000, line.productId)], 60000);
  await useOrdersStore.getState().fetchPosOrders();
  await until(() => expect(offer()?.orderId).toBe(own));
  clock.mockRestore();
});

test('linked alone, its detail knows the sale at once', async ({ service: { shop } }) => {
  const { link, specialOrders, offer } = openScreen();
  await specialOrders.load();
  specialOrders.show(specialOrders.list.getState().items?.find(({ id }) => id === 'special-207') ?? null);
  const own = await sell([soldLine(line.name, 60000)], 60000); // known by its name
  await useOrdersStore.getState().fetchPosOrders();
  await until(() => expect(offer()?.orderId).toBe(own));
  fail(shop, { kind: 'refuse', path: '/link-order', status: 404, error: '', times: 1 });
  await link.confirmLinkOnly();
  expect(alert()?.text).toBe('Benötigt Server-Update.');
  expect(offer()).not.toBeNull();
  await link.confirmLinkOnly();
  expect(specialOrders.store.getState().shown?.orderId).toBe(own);
  expect(toasts()).toEqual(['Verknüpft — [Abgeholt] ist jetzt im Detail aktiv.']);
});

test('without a sale that holds the line, the newest one since is offered, and none before', async () => {
  await sell();
  await useOrdersStore.getState().fetchPosOrders();
  const [before] = useOrdersStore.getState().posOrders;
  const at = new Date(now() - 2000).toISOString();
  const early = { ...before, id: 'early', createdAt: at, paidAt: at, ticketPaidAt: null };
  useOrdersStore.setState({ posOrders: [early] });
  const { link, offer } = openScreen();
  await link.checkPendingOrderLink();
  expect(offer()).toBeNull();
  const newest = await sell();
  await useOrdersStore.getState().fetchPosOrders();
  await until(() => expect(offer()?.orderId).toBe(newest));
  link.dismissLink();
  await link.checkPendingOrderLink();
  expect(offer()).toBeNull();
});

test('a bill that was open for an hour is found once it is paid, before the sale of another customer', async () => {
  const own = await sell([soldLine(line.name, 60000, line.productId)], 60000);
  await sell();
  await useOrdersStore.getState().fetchPosOrders();
  const { posOrders } = useOrdersStore.getState();
  const opened = { createdAt: new Date(now() - 3_600_000).toISOString(), ticketPaidAt: new Date(now()).toISOString() };
  const { offer } = openScreen();
  useOrdersStore.setState({
    posOrders: posOrders.map((order) => (order.id === own ? { ...order, ...opened } : order)),
  });
  await until(() => expect(offer()?.orderId).toBe(own));
});

test('while it still lies in the cart, no other sale is offered', async () => {
  const { link, offer } = openScreen();
  const charged = chargeInCart(line.name, 60000);
  const pending = getPendingOrderLink();
  if (!charged || !pending) throw new Error('The cart takes nothing.');
  setPendingOrderLink({ ...pending, line: charged });
  await sell(); // at another till
  await useOrdersStore.getState().fetchPosOrders();
  await link.checkPendingOrderLink();
  expect(offer()).toBeNull();
  useCartStore.getState().clearCart();
  await link.checkPendingOrderLink();
  expect(offer()).not.toBeNull();
});
