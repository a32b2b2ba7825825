import { type Figure, ONE_FRAME } from './figure.ts';
import { openSlowPage, pressTime } from './slowPage.ts';

/** More than any restaurant has. */
const TABLES = 200;

let slow: Awaited<ReturnType<typeof openSlowPage>>;

async function openTables(): Promise<void> {
  slow = await openSlowPage();
  const { page, service } = slow;
  const { shop } = service;
  const first = structuredClone(shop.tables);
  for (let count = first.length; count < TABLES; count++)
    shop.tables.push({ ...(first[count % first.length] as (typeof first)[0]), number: String(100 + count) });
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  for (const digit of '1111') await page.getByRole('button', { name: digit, exact: true }).click();
  await page.getByRole('button', { name: /^Tische/ }).click();
  await page.getByText('Bezahlt · besetzt bis').first().waitFor();
}

/** From the moment at which the tables have come until the screen is as it was. */
async function reload(): Promise<number> {
  const { page, service } = slow;
  const drawn = page.evaluate(async () => {
    const { fetch } = window;
    const start = await new Promise<number>((resolve) => {
      window.fetch = async (...request) => {
        const answer = await fetch(...request);
        const url = String(request[0] instanceof Request ? request[0].url : request[0]);
        if (!url.endsWith('/pos/tables')) return answer;
        const text = await answer.text();
        window.fetch = fetch;
        resolve(performance.now());
        return new Response(text, answer);
      };
    });
    // What comes after it in the queue runs once the page is done with it.
    for (let turn = 0; turn < 5; turn++) await new Promise((next) => setTimeout(next));
    document.body.getBoundingClientRect();
    return performance.now() - start;
  });
  await page.waitForTimeout(100); // it listens now
  service.shop.events.emit('kds:changed', { reason: 'transfer' });
  return drawn;
}

const slowly = `of ${TABLES} tables, in a slow browser`;

export const polling: Figure = {
  name: `A list ${slowly}, that brings nothing new`,
  prepare: openTables,
  run: reload,
  runs: 20,
  limit: ONE_FRAME,
};

export const opening: Figure = {
  name: `From the tap to the dialog of one ${slowly}`,
  run: async () => {
    const { page } = slow;
    const time = await pressTime(page, 'li:has(strong) > button:has(b)');
    await page.keyboard.press('Escape');
    await page.getByRole('dialog').waitFor({ state: 'hidden' });
    return time;
  },
  runs: 20,
  limit: ONE_FRAME,
  finish: () => slow.close(),
};
