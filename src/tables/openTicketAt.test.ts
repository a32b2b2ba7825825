import { beforeEach, expect } from 'vitest';
import { openTicketAt, saveTicket } from '../../demo/sales/tickets.ts';
import type { Shop } from '../../demo/shop.ts';
import { cart, startCart, toasts } from '../../fixtures/cart.ts';
import { alert, press, until } from '../../fixtures/checkout.ts';
import { beginSale } from '../../fixtures/sale.ts';
import { test } from '../../fixtures/shop.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { handleSaveAsTicket, setJoinTest } from '../tickets/parking/parkTicket.ts';
import { ticketToJoin } from './openTicketAt.ts';

beforeEach(() => {
  startCart();
  useOfflineQueueStore.setState({ queue: [], failed: [], isOnline: true });
  setJoinTest(ticketToJoin);
});

const TABLE = '7';

/** A waiter has drinks for a table in the cart; meanwhile a colleague has parked food there. */
async function orderTwice(shop: Shop): Promise<void> {
  await beginSale(shop, { goods: ['mineralwasser'], onSuccess: () => {} });
  cart().setFulfillmentType('DINE_IN');
  cart().setTableNumber(TABLE);
  const [staff] = shop.staff;
  const soup = shop.menu.flatMap(({ products }) => products).find(({ id }) => id === 'tagessuppe');
  if (!staff || !soup) throw new Error('no such shop');
  const line = { productId: soup.id, productName: soup.name, quantity: 1, unitBasePriceCents: soup.basePriceCents };
  const items = [{ ...line, lineSubtotalCents: soup.basePriceCents }];
  saveTicket(shop, { staff, device: 'other', replay: true }, { tableNumber: TABLE, items });
}

const bills = ({ orders }: Shop) =>
  orders
    .filter(({ tableNumber, ticketStatus }) => tableNumber === TABLE && ticketStatus === 'SAVED')
    .map(({ items }) => items.map(({ productId }) => productId));

test('what is ordered at a table where a colleague has opened a ticket meanwhile joins that ticket', async ({
  service: { shop },
}) => {
  await orderTwice(shop);
  const parking = handleSaveAsTicket();
  await until(() => expect(alert()?.title).toBe(`Tisch ${TABLE} hat einen offenen Bon`));
  press('Bestehenden Bon laden');
  await parking;
  expect([bills(shop), cart().items]).toEqual([[['tagessuppe', 'mineralwasser']], []]);
  expect(toasts().at(-1)).toBe(`Ticket gespeichert: ${openTicketAt(shop, TABLE)?.ticketNumber}`);
});

test.for<[string, (shop: Shop) => unknown, string[][]]>([
  ['who has asked for a separate one', () => cart().setTableNumber(TABLE, true), [['tagessuppe'], ['mineralwasser']]],
  [
    'without an answer',
    ({ failures }) => failures.push({ kind: 'unreachable', path: 'GET /pos/tables' }),
    [['tagessuppe'], ['mineralwasser']],
  ],
])('nobody is asked: %s', async ([, prepare, expected], { service: { shop } }) => {
  await orderTwice(shop);
  prepare(shop);
  await handleSaveAsTicket();
  expect([bills(shop), toasts().at(-1)]).toEqual([expected, `Ticket gespeichert: ${shop.orders.at(-1)?.ticketNumber}`]);
});

test('whoever cancels keeps the cart', async ({ service: { shop } }) => {
  await orderTwice(shop);
  const parking = handleSaveAsTicket();
  await until(() => expect(alert()).toBeDefined());
  press('Abbrechen');
  await parking;
  expect([bills(shop), cart().items.length]).toEqual([[['tagessuppe']], 1]);
});
