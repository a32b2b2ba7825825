import { beforeEach, expect, onTestFinished, vi } from 'vitest';
import { openTicketAt, saveTicket } from '../../demo/sales/tickets.ts';
import type { Shop } from '../../demo/shop.ts';
import { alerts, cart, startCart, toasts } from '../../fixtures/cart.ts';
import { alert, press, until } from '../../fixtures/checkout.ts';
import { quickClock } from '../../fixtures/quickClock.ts';
import { beginSale } from '../../fixtures/sale.ts';
import { test } from '../../fixtures/shop.ts';
import { setClock } from '../platform/clock.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { drainQueue, setAfterReplay } from '../service/queue/offlineSync.ts';
import { handleSaveAsTicket, setJoinTest } from '../tickets/parking/parkTicket.ts';
import { followReplayedPark } from '../tickets/parking/replayedPark.ts';
import { ticketToJoin } from './openTicketAt.ts';

beforeEach(() => {
  startCart();
  useOfflineQueueStore.setState({ queue: [], failed: [], isOnline: true });
  setJoinTest(ticketToJoin);
});

const TABLE = '7';

/** A waiter has drinks for a table in the cart. */
async function orderDrinks(shop: Shop): Promise<void> {
  await beginSale(shop, { goods: ['mineralwasser'], onSuccess: () => {} });
  cart().setFulfillmentType('DINE_IN');
  cart().setTableNumber(TABLE);
}

/** Meanwhile a colleague parks food there. */
function parkFood(shop: Shop): void {
  const [staff] = shop.staff;
  const soup = shop.menu.flatMap(({ products }) => products).find(({ id }) => id === 'tagessuppe');
  if (!staff || !soup) throw new Error('no such shop');
  const line = { productId: soup.id, productName: soup.name, quantity: 1, unitBasePriceCents: soup.basePriceCents };
  const items = [{ ...line, lineSubtotalCents: soup.basePriceCents }];
  saveTicket(shop, { staff, device: 'other', replay: true }, { tableNumber: TABLE, items });
}

async function orderTwice(shop: Shop): Promise<void> {
  await orderDrinks(shop);
  parkFood(shop);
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
  expect(toasts().at(-1)).toBe(`Ticket gespeichert: ${openTicketAt(shop, TABLE)?.ticketNumber} · Tisch ${TABLE}`);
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
  expect([bills(shop), toasts().at(-1)]).toEqual([
    expected,
    `Ticket gespeichert: ${shop.orders.at(-1)?.ticketNumber} · Tisch ${TABLE}`,
  ]);
});

test('whoever cancels keeps the cart', async ({ service: { shop } }) => {
  await orderTwice(shop);
  const parking = handleSaveAsTicket();
  await until(() => expect(alert()).toBeDefined());
  press('Abbrechen');
  await parking;
  expect([bills(shop), cart().items.length]).toEqual([[['tagessuppe']], 1]);
});

test.for<[boolean, string]>([
  [true, 'in the same moment'],
  [false, 'while one has no connection'],
  [true, 'and lose the line right then'],
])(
  'two who open a ticket at one free table read that there are two, online %s: %s',
  async ([isOnline, when], { service: { shop } }) => {
    setAfterReplay(followReplayedPark);
    await orderDrinks(shop);
    if (when.includes('lose')) {
      shop.failures = [{ kind: 'unreachable', path: 'GET /pos/tickets', times: 2 }];
      setClock({ ...quickClock(5), now: () => Date.now() });
      onTestFinished(() => setClock());
    }
    const { fetch } = globalThis;
    const line = vi.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
      if (String(input).includes('save-ticket') && !bills(shop).length) parkFood(shop);
      return fetch(input, init);
    });
    onTestFinished(() => line.mockRestore());
    if (!isOnline) shop.failures = [{ kind: 'unreachable' }];
    await handleSaveAsTicket();
    if (!isOnline) {
      shop.failures = [];
      expect(alerts()).toEqual(['Offline geparkt — nicht neu eintippen']);
      await drainQueue();
    }
    expect(bills(shop)).toEqual([['tagessuppe'], ['mineralwasser']]);
    await until(() => expect(alert()?.text).toMatch(/1× Tagessuppe.*Beide Bons kassieren/s));
  },
);
