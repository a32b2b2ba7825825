/*
 * Measures the gap between the card terminal's final answer and the moment at which the page sends
 * the booking. Each run sells one espresso, takes the sending time from the page's resource
 * timings and the charging time from the reader's book, and answers the difference. The limit
 * grants the wait for receipt lines and one frame on top.
 */
import { NEXI_ADDRESS } from '../demo/terminals/nexiSockets.ts';
import { typePin } from '../journeys/shop.ts';
import { type Figure, ONE_FRAME } from './figure.ts';
import { openSlowPage } from './slowPage.ts';

/** So long the register waits for receipt lines that follow the terminal's final answer. */
const SETTLE_MS = 400;

let slow: Awaited<ReturnType<typeof openSlowPage>>;

/** Sells an espresso to a guest with a card. */
async function payByCard(): Promise<number> {
  const { page, service } = slow;
  const { reader } = service.shop.terminals.nexi;
  // The guest is queued before the sale starts, so that a card is at hand when the terminal wants
  // one.
  reader.guests.push({ card: 'visa' });
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click();
  await press(/^Espresso CHF/);
  await press(/^Kassieren CHF/);
  await press('Karte');
  await press('Ohne Stempel weiter');
  await press('Fertig');
  const sentAt = await page.evaluate(() => {
    // The last match is the booking of this sale. Clearing the list afterwards keeps the browser's
    // limited buffer from filling up, after which it would record no further requests.
    const booking = performance.getEntriesByType('resource').findLast(({ name }) => name.endsWith('/pos/orders'));
    performance.clearResourceTimings();
    // `timeOrigin` turns the page's relative time into time since the epoch, which can be set
    // against the reader's clock. With no booking found the result is NaN and not a believable
    // number.
    return performance.timeOrigin + (booking?.startTime ?? Number.NaN);
  });
  // The terminal answers in the moment in which it charges.
  return sentAt - (reader.book.at(-1)?.at ?? Number.NaN);
}

export const cardBooking: Figure = {
  name: 'From the card terminal’s final answer to the booking on its way, in a slow browser',
  prepare: async () => {
    slow = await openSlowPage({ pos_locationId: 'sonnegg', nexi_terminal_ip: NEXI_ADDRESS });
    await slow.page.goto('/');
    await slow.page.getByRole('button', { name: 'Velnora', exact: true }).dispatchEvent('click');
    await slow.page.getByRole('button', { name: 'Sandra Keller' }).click();
    await typePin(slow.page, '1111');
  },
  run: payByCard,
  runs: 10,
  limit: { name: 'the wait for its receipt and one frame', milliseconds: SETTLE_MS + ONE_FRAME.milliseconds },
  finish: () => slow.close(),
};
