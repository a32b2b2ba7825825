import { beforeEach, expect } from 'vitest';
import { orderArrives } from '../../../demo/arrivals.ts';
import { payTicket } from '../../../demo/sales/tickets.ts';
import type { Shop } from '../../../demo/shop.ts';
import { cart, startCart } from '../../../fixtures/cart.ts';
import { alert, done, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { setShop } from '../../../fixtures/paper.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { loadShownOrder, loadToRegister } from '../actions/loadToRegister.ts';
import { acceptOrder, advanceOrder, rejectOrder } from './orderActions.ts';
import { cancelOrder } from './orderPapers.ts';
import { createOrdersVisit } from './ordersVisit.ts';

beforeEach(() => {
  startPayments();
  useNoticeStore.setState({ alerts: [] });
  useOrdersStore.setState(useOrdersStore.getInitialState());
});

const recordOf = (shop: Shop, id: string): OrderRecord =>
  structuredClone(shop.orders.find((order) => order.id === id)) as OrderRecord;

/** The details of an order are open. */
async function look(shop: Shop, id: string) {
  await signIn(shop);
  const visit = createOrdersVisit();
  const close = visit.open();
  const order = recordOf(shop, id);
  visit.select(order);
  return { visit, close, order, selected: () => visit.store.getState().selected };
}

test('the popup accepts orders of the online shop, the screen all others', async ({ service: { shop } }) => {
  const { id: webId } = orderArrives(shop);
  const { id: qrId } = orderArrives(shop, { source: 'QR' });
  const { visit, close, order, selected } = await look(shop, webId);
  acceptOrder(order, visit);
  expect([useOrdersStore.getState().pendingOverlay?.id, selected()]).toEqual([webId, null]);
  acceptOrder(recordOf(shop, qrId), visit);
  const listed = () => useOrdersStore.getState().qrOrders.find(({ id }) => id === qrId);
  await until(() => expect(listed()?.status).toBe('CONFIRMED'));
  expect(recordOf(shop, webId).status).toBe('SUBMITTED');

  const qrOrder = recordOf(shop, qrId);
  visit.select(qrOrder);
  await advanceOrder(qrOrder, visit);
  expect(selected()?.status).toBe('READY');
  close();
});

test('a reject without an answer asks the service before it is sent again', async ({ service: { shop } }) => {
  await signIn(shop);
  const { id } = orderArrives(shop, { source: 'KIOSK' });
  shop.failures = [{ kind: 'unreachable' }];
  rejectOrder(recordOf(shop, id));
  press('Stornieren');
  await until(() => expect(alert()?.text).toContain('Keine Antwort vom Server'));
  // A colleague accepts it meanwhile.
  shop.failures = [];
  Object.assign(shop.orders.find((order) => order.id === id) ?? {}, { status: 'CONFIRMED' });
  press('Erneut versuchen');
  await until(() => expect(alert()?.text).toContain('bereits angenommen'));
  expect(recordOf(shop, id).status).toBe('CONFIRMED');
});

test('what others have done with an order since it was tapped is shown, and not undone', async ({
  service: { shop },
}) => {
  const { id } = orderArrives(shop, { source: 'QR' });
  const { visit, close, order, selected } = await look(shop, id);
  await until(() => expect(useOrdersStore.getState().qrOrders).not.toEqual([]));
  rejectOrder(order);
  await useOrdersStore.getState().updateOrderStatus(id, 'READY');
  press('Stornieren');
  await until(() => expect(alert()?.text).toContain('bereits angenommen'));
  await advanceOrder(order, visit);
  expect([recordOf(shop, id).status, selected()?.status]).toEqual(['READY', 'READY']);
  close();
});

test('what another register has just accepted is not turned down, also before this one hears of it', async ({
  service: { shop },
}) => {
  await signIn(shop);
  const order = orderArrives(shop, { source: 'KIOSK' });
  rejectOrder(recordOf(shop, order.id));
  order.status = 'CONFIRMED';
  press('Stornieren');
  await until(() => expect(alert()?.text).toContain('bereits angenommen'));
  expect(order.status).toBe('CONFIRMED');
});

test('an order is cancelled once, and gets its paper', async ({ service: { shop } }) => {
  setShop('de');
  const { id } = orderArrives(shop, { source: 'QR', paymentMethod: 'at_store' });
  const { visit, close, order, selected } = await look(shop, id);
  await until(() => expect(useOrdersStore.getState().qrOrders).not.toEqual([]));
  const cancelled = cancelOrder(order, visit);
  void cancelOrder(order, visit);
  await until(() => expect(alert()).toBeDefined());
  expect(useNoticeStore.getState().alerts).toHaveLength(1);
  press('Stornieren');
  await cancelled;
  expect([done(), selected(), shop.stornos.length]).toEqual(['Bestellung storniert', null, 1]);
  expect(useOrdersStore.getState().qrOrders.find((each) => each.id === id)?.status).toBe('CANCELLED');
  close();
});

test('an order goes into the cart as the service has it, and not for somebody who has left', async ({
  service: { shop },
}) => {
  startCart();
  const { id } = orderArrives(shop, { source: 'QR', paymentMethod: 'at_store' }, { ruchbrot: 2 });
  const { visit, close, order } = await look(shop, id);
  let opened = 0;
  const way = { isAwaited: () => visit.shows(id), toCheckout: () => void opened++ };
  visit.select(null);
  await loadShownOrder(order, way, () => {});
  await loadToRegister(id, way);
  expect([cart().items, opened]).toEqual([[], 0]);

  visit.select(order);
  await loadShownOrder({ ...order, items: [] }, way, () => visit.select(null));
  expect([cart().loadedTicketId, cart().items.length, opened]).toEqual([id, 1, 1]);
  close();
});

/** The guest pays an order in cash at a register. */
function payInCash(shop: Shop, wanted: string): void {
  const paid = shop.orders.find(({ id }) => id === wanted);
  const [staff] = shop.staff;
  if (!paid || !staff) throw new Error('nothing to pay');
  const payments = [{ paymentTypeId: 'pay-cash', amountCents: paid.totalCents }];
  payTicket(shop, { staff, device: 'elsewhere', replay: false }, paid, { payments });
}

test('what a guest has paid in the shop is given back, not turned down with its money in the drawer', async ({
  service: { shop },
}) => {
  await signIn(shop);
  const { id } = orderArrives(shop, { source: 'QR', paymentMethod: 'at_store' });
  payInCash(shop, id);
  rejectOrder(recordOf(shop, id));
  expect(alert()).toMatchObject({
    text: expect.stringContaining('über «Retoure» im Bereich Bons'),
    buttons: [{ label: 'OK' }],
  });
  const { data } = await api.get<OrderRecord[]>('/pos/tickets?tab=done&hours=48');
  expect(data.map((receipt) => receipt.id)).toContain(id);

  // The service gives back what it has charged itself.
  press('OK');
  const online = orderArrives(shop, { source: 'QR' });
  rejectOrder(recordOf(shop, online.id));
  press('Stornieren');
  await until(() => expect(online.status).toBe('CANCELLED'));
});

test('an order that was paid elsewhere meanwhile is not charged again', async ({ service: { shop } }) => {
  const { id } = orderArrives(shop, { source: 'QR', paymentMethod: 'at_store' });
  const { visit, close, order, selected } = await look(shop, id);
  payInCash(shop, id);
  await loadShownOrder(order, { isAwaited: () => true, toCheckout: () => {} }, () => visit.select(null));
  expect([alert()?.title, selected(), cart().items]).toEqual(['Online-Auftrag', null, []]);

  // Money that waits in the cart since a restart may be what paid it.
  press('OK');
  cart().setPaidSplitLegs([{ paymentTypeId: 'pay-cash', paymentTypeName: 'Bargeld', isCash: true, amountCents: 500 }]);
  await loadToRegister(order.id, { isAwaited: () => true, toCheckout: () => {} });
  expect([alert()?.title, cart().items]).toEqual(['Online-Auftrag', []]);
  close();
});
