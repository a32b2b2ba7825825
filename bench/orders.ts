/*
 * Looks for the longest block of the page while the orders screen reloads 500 orders in a slow
 * browser. `openOrders` puts the orders into the service before the page loads, then signs in and
 * opens the screen. A run presses nothing: it watches the page for a little longer than the pause
 * between two reloads, so that one of them falls into its time.
 */
import { orderArrives } from '../demo/arrivals.ts';
import { saveTicket } from '../demo/sales/tickets.ts';
import { sampleSale } from '../demo/sampleSale.ts';
import { type Figure, ONE_FRAME } from './figure.ts';
import { openSlowPage } from './slowPage.ts';

/** On a busy evening: half of them from tables, half from the online shop and the tables' codes. */
const ORDERS = 500;
/** The lists are loaded anew every 3 seconds. */
const ONE_RELOAD_MS = 3300;

let slow: Awaited<ReturnType<typeof openSlowPage>>;

async function openOrders(): Promise<void> {
  slow = await openSlowPage();
  const { page, service } = slow;
  const { shop } = service;
  const [staff] = shop.staff;
  const goods = { tagessuppe: 2, 'pizza-margherita': 1, 'cafe-creme': 2, cremeschnitte: 1 };
  // Each pass makes two orders, a table's ticket and an online one, so 250 passes give 500. Online
  // orders with an even count come from the web shop, those with an odd one from a QR code. With
  // no staff the loop makes none.
  for (let count = 0; staff && count < ORDERS / 2; count++) {
    const { items } = sampleSale(shop, goods, { fulfillmentType: 'DINE_IN' });
    const caller = { staff, device: '', replay: false };
    saveTicket(shop, caller, { items, tableNumber: String(count), fulfillmentType: 'DINE_IN' });
    orderArrives(shop, { source: count % 2 ? 'QR' : 'WEB', status: 'CONFIRMED' }, goods);
  }
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  for (const digit of '1111') await page.getByRole('button', { name: digit, exact: true }).click();
  await page.getByRole('button', { name: /^Bestellungen/ }).click();
  await page.getByText('Offene Bestellungen').waitFor();
}

/** The longest time in which the page could not have answered a tap. */
const longestBlock = (): Promise<number> =>
  slow.page.evaluate(async (duration) => {
    // A message to itself comes back as soon as the page is free, without the least delay of
    // nested timeouts. The gap between two turns is thus the time a tap would have waited: turns
    // at 10, 11, 55 and 56 ms give 44.
    const { port1, port2 } = new MessageChannel();
    const end = performance.now() + duration;
    let longest = 0;
    for (let last = performance.now(); last < end; ) {
      const turn = new Promise((next) => {
        port1.onmessage = next;
      });
      port2.postMessage(null);
      await turn;
      const time = performance.now();
      longest = Math.max(longest, time - last);
      // The next gap begins exactly where this one ended, so no block can slip between two
      // measurements.
      last = time;
    }
    return longest;
  }, ONE_RELOAD_MS);

export const reloading: Figure = {
  name: `The longest block while the orders screen reloads ${ORDERS} orders, in a slow browser`,
  prepare: openOrders,
  run: longestBlock,
  runs: 5,
  limit: ONE_FRAME,
  finish: () => slow.close(),
};
