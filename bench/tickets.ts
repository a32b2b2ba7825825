import { bookSale } from '../demo/sales/sales.ts';
import { sampleSale } from '../demo/sampleSale.ts';
import { type Figure, ONE_FRAME } from './figure.ts';
import { openSlowPage, typingTime } from './slowPage.ts';

/** As many as the service sends at once. */
const RECEIPTS = 200;

let slow: Awaited<ReturnType<typeof openSlowPage>>;

async function openReceipts(): Promise<void> {
  slow = await openSlowPage();
  const { page, service } = slow;
  const { shop } = service;
  const [staff] = shop.staff;
  for (let count = 0; staff && count < RECEIPTS; count++)
    bookSale(shop, { staff, device: '', replay: false }, sampleSale(shop, { 'cafe-creme': 2, nussgipfel: 1 }));
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  for (const digit of '1111') await page.getByRole('button', { name: digit, exact: true }).click();
  await page.getByRole('button', { name: /^Bons/ }).click();
  await page.getByRole('tab', { name: 'Abgeschlossen' }).click();
  await page.getByText('2x Café Crème').first().waitFor();
}

/** From the moment at which the list has come until it is laid out. */
async function showReceipts(): Promise<number> {
  const { page } = slow;
  await page.getByRole('tab', { name: 'Storno' }).click();
  await page.getByText('Keine Belege in dieser Zeit').waitFor();
  const drawn = page.evaluate(async () => {
    performance.clearResourceTimings();
    await new Promise<void>((shown) => {
      const watch = new MutationObserver(() => {
        if (!document.body.textContent?.includes('2x Café Crème')) return;
        watch.disconnect();
        shown();
      });
      watch.observe(document.body, { childList: true, subtree: true });
    });
    document.body.getBoundingClientRect();
    const end = performance.now();
    await new Promise((next) => setTimeout(next, 100)); // the browser's own record of the answer
    const answer = performance.getEntriesByType('resource').find(({ name }) => name.includes('tab=done'));
    return end - (answer as PerformanceResourceTiming).responseEnd;
  });
  await page.getByRole('tab', { name: 'Abgeschlossen' }).click();
  return drawn;
}

const slowly = `of ${RECEIPTS} receipts, in a slow browser`;

export const drawing: Figure = {
  name: `The list ${slowly}, from its answer until it shows`,
  prepare: openReceipts,
  run: showReceipts,
  runs: 20,
  limit: ONE_FRAME,
};

let number = '';
export const finding: Figure = {
  name: `A letter typed into the search ${slowly}`,
  prepare: () => slow.page.getByRole('textbox', { name: 'Ticket suchen...' }).click(),
  run: () => {
    number = 'POS-1100'.slice(0, (number.length % 8) + 1);
    return typingTime(slow.page, number);
  },
  runs: 40,
  limit: ONE_FRAME,
  finish: () => slow.close(),
};
