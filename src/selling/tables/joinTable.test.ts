import { afterEach, beforeEach, expect } from 'vitest';
import type { Shop } from '../../../demo/shop.ts';
import { add, cart, product, startCart, toasts } from '../../../fixtures/cart.ts';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useTableListStore } from '../../tables/tableListStore.ts';
import { openSelling, useSellingStore } from '../sellingStore.ts';
import { loadTableTicket, selectTable } from './joinTable.ts';

let closeSelling = () => {};
beforeEach(() => {
  startCart();
  closeSelling = openSelling();
  add(product('espresso', 450));
});
afterEach(() => closeSelling());

const signIn = ({ staff }: Shop, id: string) =>
  useAuthStore.getState().loginWithPin(id, staff.find((member) => member.id === id)?.pin ?? '');
const lastAlert = () => useNoticeStore.getState().alerts.at(-1);

async function takenTable() {
  await useTableListStore.getState().load();
  const table = useTableListStore.getState().tables.find(({ orderId }) => orderId);
  if (!table?.orderId) throw new Error('Nobody sits in the shop.');
  return { ...table, orderId: table.orderId };
}

test('the ticket of a table comes before the lines of the cart', async ({ service: { shop } }) => {
  await signIn(shop, 'sandra');
  const { number, orderId, itemCount } = await takenTable();
  await loadTableTicket(number, orderId);
  expect(cart()).toMatchObject({ tableNumber: number, loadedTicketId: orderId });
  expect(cart().items).toHaveLength((itemCount ?? 0) + 1);
  expect(cart().items.at(-1)?.product.id).toBe('espresso');
});

test('only a new sale in the cart joins the ticket of a taken table, and only then staff read so', async ({
  service: { shop },
}) => {
  await signIn(shop, 'sandra');
  const table = await takenTable();
  const joins = 'Beim Laden kommt der Warenkorb auf diesen Bon.';
  selectTable(table);
  expect(lastAlert()?.text).toContain(joins);
  cart().clearCart();
  cart().loadFromTicket({ id: 'other', ticketNumber: 'T-9', items: [{ productId: 'tee', quantity: 1 }] });
  selectTable(table);
  expect(lastAlert()?.text).not.toContain(joins);
});

test('the ticket of guests who have not ordered yet becomes no further ticket of another table', async ({
  service: { shop },
}) => {
  await signIn(shop, 'sandra');
  const table = await takenTable();
  cart().clearCart();
  const reserved = { id: 'huber', ticketNumber: 'T-9', tableNumber: '7', reservationId: 'r', items: [] };
  cart().loadFromTicket(reserved);
  selectTable(table);
  lastAlert()
    ?.buttons.find(({ label }) => label === 'Separater Bon')
    ?.onPress?.();
  expect(cart()).toMatchObject({ tableNumber: table.number, fulfillmentType: 'DINE_IN', loadedTicketId: null });
});

test('a reserved table leads to its party, and a party at another table keeps its reservation there', async ({
  service: { shop },
}) => {
  await signIn(shop, 'sandra');
  const [huber] = shop.reservations;
  if (huber) huber.at = shop.now() + 30 * 60_000;
  const { number, orderId } = await takenTable();
  const reserved = useTableListStore.getState().tables.find((table) => table.number === '7');
  if (reserved) selectTable(reserved);
  expect([useTableListStore.getState().reserved?.number, cart().tableNumber]).toEqual(['7', '']);

  cart().clearCart();
  cart().loadFromTicket({ id: 'h', ticketNumber: 'T-9', tableNumber: '7', reservationId: 'res-huber', items: [] });
  await loadTableTicket(number, orderId);
  expect(cart()).toMatchObject({ loadedTicketId: orderId, tableNumber: number, loadedReservationId: 'res-huber' });
});

test('without an answer the cart becomes a further ticket of the table; while it is being paid nothing changes', async ({
  service: { shop },
}) => {
  await signIn(shop, 'sandra');
  const { number, orderId } = await takenTable();
  shop.failures = [{ kind: 'refuse', path: 'GET /pos/orders/', status: 500 }];

  const late = loadTableTicket(number, orderId);
  useSellingStore.setState({ checkout: 'paying' });
  await late;
  expect(toasts()).toEqual(['Bestellung konnte nicht geladen werden']);
  expect(cart().tableNumber).toBe('');

  useSellingStore.setState({ checkout: 'idle' });
  await loadTableTicket(number, orderId);
  expect(toasts()).toEqual(['Bestellung konnte nicht geladen werden']);
  expect(cart()).toMatchObject({ tableNumber: number, loadedTicketId: null });
  expect(cart().items).toHaveLength(1);
});

test('a ticket whose payment waits here is not loaded, or it would be paid twice', async ({ service: { shop } }) => {
  await signIn(shop, 'sandra');
  const { number, orderId } = await takenTable();
  const { ticketNumber } = shop.orders.find(({ id }) => id === orderId) ?? {};
  useOfflineQueueStore.getState().enqueue({ method: 'POST', url: `/pos/tickets/${ticketNumber}/pay` });
  await loadTableTicket(number, orderId);
  expect(lastAlert()?.title).toBe('Wartet auf Verbindung');
  expect(cart()).toMatchObject({ tableNumber: '', loadedTicketId: null });
  useOfflineQueueStore.setState({ queue: [] });
});

test('a table that somebody else serves stays theirs', async ({ service: { shop } }) => {
  await signIn(shop, 'noah');
  const table = await takenTable();
  selectTable(table);
  expect(lastAlert()?.title).toBe(`Tisch ${table.number} wird von ${table.servedByName} bedient`);
  await loadTableTicket(table.number, table.orderId);
  expect(cart()).toMatchObject({ tableNumber: '', loadedTicketId: null });
});

test('a ticket that was paid since the tables were listed is not joined', async ({ service: { shop } }) => {
  await signIn(shop, 'sandra');
  const { number, orderId } = await takenTable();
  Object.assign(shop.orders.find(({ id }) => id === orderId) ?? {}, { status: 'COMPLETED', ticketStatus: 'PAID' });
  await loadTableTicket(number, orderId);
  expect(lastAlert()?.title).toBe('Bon auf anderem Gerät geändert');
  expect(cart()).toMatchObject({ tableNumber: '', loadedTicketId: null });
});
