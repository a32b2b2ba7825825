/*
 * Measures how long a cash sale takes to empty the cart when the service has stopped answering.
 * `prepare` signs in and waits for the products while the service still works, then silences it
 * and makes a first sale that does not count. Every sale ends with the key that clears the way for
 * the next.
 */
import { fail } from '../demo/requests/failures.ts';
import { press, signIn } from '../journeys/counter.ts';
import type { Figure } from './figure.ts';
import { openSlowPage } from './slowPage.ts';

let slow: Awaited<ReturnType<typeof openSlowPage>>;

/** Sells an espresso in cash; answers the time from the key that completes the sale until the cart shows empty. */
async function sell(): Promise<number> {
  const { page } = slow;
  await press(page, /^Espresso CHF/);
  await press(page, /^Kassieren CHF/);
  await press(page, 'Passend');
  // Looked up before the clock starts, so that the time holds just the press and what the page
  // does with it.
  const key = await page.getByRole('button', { name: 'Bargeld - Abschliessen' }).elementHandle();
  const took = await page.evaluate(async (button) => {
    const start = performance.now();
    (button as HTMLElement).click();
    // Looks about every 5 ms and leaves the page free in between; the result can be late by about
    // as much.
    while (!document.body.textContent?.includes('Warenkorb ist leer')) await new Promise((next) => setTimeout(next, 5));
    return performance.now() - start;
  }, key);
  await press(page, 'Fertig');
  return took;
}

export const outage: Figure = {
  name: 'In an outage from "Abschliessen" to the empty cart, from the second sale on, in a slow browser',
  prepare: async () => {
    slow = await openSlowPage();
    const { page, service } = slow;
    // With stamp cards on, a sale could stop at a question about stamps, which `sell` does not
    // answer.
    service.shop.features.stampCard = false;
    await page.goto('/');
    await signIn(page);
    await page.getByRole('button', { name: /^Espresso CHF/ }).waitFor();
    fail(service.shop, { kind: 'silent' });
    await sell();
  },
  run: sell,
  runs: 5,
  limit: { name: 'what no guest notices', milliseconds: 500 },
  finish: () => slow.close(),
};
