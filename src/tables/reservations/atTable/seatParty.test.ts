/*
 * Plays the arrival of a party against the demo shop, with the real stores, the cart and a
 * signed-in waiter. Each test begins with greet, which leaves the reservation dialog open for
 * table 7, and then runs a step from seatParty.ts. What counts afterwards is the state on both
 * sides: orders and reservations in the shop, and cart, deposit, alerts and dialog at the
 * register. Some tests make the shop fail or answer slowly to reach the moments in between.
 */
import { afterEach, beforeEach, expect, vi } from 'vitest';
import type { Shop } from '../../../../demo/shop.ts';
import { add, alerts, cart, product, startCart } from '../../../../fixtures/cart.ts';
import { test } from '../../../../fixtures/shop.ts';
import { useAuthStore } from '../../../session/authStore.ts';
import { handleTablePress } from '../../screen/tableActions.ts';
import { createTablesVisit, type TablesVisit } from '../../screen/tablesVisit.ts';
import { useTableListStore } from '../../tableListStore.ts';
import { useReservationsStore } from '../reservationsStore.ts';
import { handleSeatAndOpenOrder, handleSeatOnly } from './seatParty.ts';

let visit: TablesVisit;
/**
 * Does nothing until greet has opened a visit, so the cleanup also works when greet fails early.
 */
let leave = () => {};
let wentToSelling = 0;
const toSelling = () => void wentToSelling++;

beforeEach(() => {
  startCart();
  // Deposits are kept in a store that outlives a test, so one test's deposit could otherwise be
  // found by the next.
  useReservationsStore.getState().reset();
  wentToSelling = 0;
});
afterEach(async () => {
  leave();
  await useAuthStore.getState().logout();
});

/** A waiter stands before the party of table 7. */
async function greet(shop: Shop) {
  const [huber] = shop.reservations;
  if (!huber) throw new Error('nobody has booked');
  // Half an hour ahead by the shop's clock, set before the visit loads so that its first list of
  // tables already has this time.
  huber.at = shop.now() + 30 * 60_000;
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  visit = createTablesVisit();
  leave = visit.open();
  // The tables are read from the store right below, so the first load has to be over.
  await vi.waitFor(() => expect(visit.store.getState().loading).toBe(false), { timeout: 5000 });
  const table = useTableListStore.getState().tables.find(({ number }) => number === '7');
  if (!table) throw new Error('there is no table 7');
  visit.show({ name: 'reservation', table });
  return { huber, table };
}

/**
 * Undefined when no dialog is open.
 */
const dialog = () => visit.store.getState().dialog?.name;

test('a lost answer opens no second ticket; the party has its own, with the deposit', async ({ service: { shop } }) => {
  const { huber, table } = await greet(shop);
  // Only the first answer is lost, so the second try gets through.
  shop.failures = [{ kind: 'lost', path: 'open-order', times: 1 }];
  await handleSeatAndOpenOrder(table, visit, toSelling);
  expect([alerts(), dialog(), wentToSelling]).toEqual([['Fehler'], 'reservation', 0]);
  await handleSeatAndOpenOrder(table, visit, toSelling);
  // The shop may hold one order for this reservation after both tries; a second would land in
  // more.
  const [ticket, ...more] = shop.orders.filter(({ reservationId }) => reservationId === huber.id);
  expect(more).toEqual([]);
  expect(cart()).toMatchObject({ loadedTicketId: ticket?.id, tableNumber: '7', loadedReservationId: huber.id });
  // The deposit is filed under the ticket's id, in cents.
  expect(useReservationsStore.getState().getOrderDeposit(ticket?.id ?? '')?.availableCents).toBe(5000);
  expect([alerts(), dialog(), wentToSelling]).toEqual([[], undefined, 1]);
});

test('what was entered before goes onto the ticket of the party', async ({ service: { shop } }) => {
  const { table } = await greet(shop);
  add(product('espresso', 450));
  await handleSeatAndOpenOrder(table, visit, toSelling);
  expect([alerts(), wentToSelling]).toEqual([[], 1]);
  expect(cart()).toMatchObject({ tableNumber: '7', loadedReservationId: 'res-huber', items: [{ quantity: 1 }] });
});

test('guests who come next have a ticket of their own, and no deposit of others', async ({ service: { shop } }) => {
  const { table } = await greet(shop);
  await handleSeatAndOpenOrder(table, visit, toSelling);
  // In the evening the tables of tomorrow's breakfast count as booked: there the register asks first.
  const free = useTableListStore.getState().tables.find((each) => each.status === 'free' && !each.reservation);
  if (!free) throw new Error('all tables are taken');
  handleTablePress(free, visit, toSelling);
  // Nothing of the party before may cling to the new sale, above all not its reservation, which
  // leads to the deposit.
  expect(cart()).toMatchObject({
    tableNumber: free.number,
    fulfillmentType: 'DINE_IN',
    loadedTicketId: null,
    loadedReservationId: null,
    customer: null,
  });
});

test('whoever has closed the dialog meanwhile goes on with another sale; the deposit is kept', async ({
  service: { shop },
}) => {
  const { huber, table } = await greet(shop);
  shop.failures = [{ kind: 'slow', path: 'open-order', ms: 300 }];
  // Not awaited, because the dialog has to close while the request is still on its way.
  const late = handleSeatAndOpenOrder(table, visit, toSelling);
  // Closing any earlier would end the step at its first isWanted, before a ticket is asked for at
  // all.
  await vi.waitFor(() => expect(shop.requests.some(({ url }) => url.endsWith('open-order'))).toBe(true));
  visit.close();
  await late;
  expect([cart().loadedTicketId, wentToSelling, alerts()]).toEqual([null, 0, []]);
  // The deposit is stored before the second isWanted, so it is there although the ticket never
  // reached the cart.
  expect(useReservationsStore.getState().getOrderDeposit(huber.orderId ?? '')).not.toBeNull();
});

test('on a closed day nobody is seated with a ticket', async ({ service: { shop } }) => {
  const { huber, table } = await greet(shop);
  // The day-close guard stops the step before any request to open a ticket, so the reservation
  // stays CONFIRMED and the dialog open.
  Object.assign(shop.lock, { locked: true, lockReason: 'DAY_CLOSE' });
  await handleSeatAndOpenOrder(table, visit, toSelling);
  expect([huber.status, dialog(), alerts().length]).toEqual(['CONFIRMED', 'reservation', 1]);
});

test('a party that another register has sent home is no longer offered', async ({ service: { shop } }) => {
  const { huber, table } = await greet(shop);
  // Changed only in the shop: the register still holds the record from before and learns of it
  // through the refusal.
  huber.status = 'CANCELLED';
  await handleSeatOnly(table, visit);
  expect([alerts(), dialog()]).toEqual([['Fehler'], undefined]);
});
