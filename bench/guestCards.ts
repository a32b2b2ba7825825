/*
 * Measures the screen of customer cards in a slow browser with 5,000 accounts: laying out the list
 * once its data has come, and a tap on one card. `openCards` changes the service's accounts and
 * features before the page loads, then signs in and opens the screen. `draw` leaves the list of
 * cards with money on them open, which `tap` needs, so `opening` has to run first.
 */
import { type Figure, ONE_FRAME } from './figure.ts';
import { openSlowPage, pressTime } from './slowPage.ts';

/** More than any canteen has. */
const ACCOUNTS = 5000;

let slow: Awaited<ReturnType<typeof openSlowPage>>;

async function openCards(): Promise<void> {
  slow = await openSlowPage();
  const { page, service } = slow;
  const { shop } = service;
  Object.assign(shop.features, { customerCardTab: true, customerCardBalance: true });
  const [first] = shop.cardAccounts;
  if (!first) throw new Error('Nobody has a card.');
  // One account is the model for all; they differ in id and last name alone.
  shop.cardAccounts = Array.from({ length: ACCOUNTS }, (_, at) => ({
    ...first,
    id: `card-${at}`,
    lastName: `Muster ${at}`,
  }));
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  for (const digit of '1111') await page.getByRole('button', { name: digit, exact: true }).click();
  await page.getByRole('button', { name: 'Kundenkarten' }).click();
}

/** From the moment at which the accounts have come until they are laid out. */
async function draw(): Promise<number> {
  const { page } = slow;
  // Starts from the other list, so that the later press fetches the accounts and draws the cards
  // anew.
  await page.getByRole('tab', { name: 'Karten auf Rechnung' }).click();
  // Not awaited here: it ends only after the press below, which in turn needs it to be listening
  // already.
  const drawn = page.evaluate(async () => {
    const { fetch } = window;
    const start = await new Promise<number>((resolve) => {
      window.fetch = async (...request) => {
        const answer = await fetch(...request);
        const url = String(request[0] instanceof Request ? request[0].url : request[0]);
        if (!url.endsWith('/pos/customer-card-accounts')) return answer;
        // Reading the body here keeps its transfer out of the time. A body can be read only once,
        // so the register gets the answer with a `text` that returns the kept string.
        const text = await answer.text();
        // Put back at once, so that the next run wraps the browser's own function and not this
        // wrapper.
        window.fetch = fetch;
        resolve(performance.now());
        return Object.assign(answer, { text: async () => text });
      };
    });
    while (!document.querySelector('main strong')) await new Promise((next) => setTimeout(next));
    // Asking for a size forces the browser to finish the layout now, so that it counts; painting
    // does not.
    document.body.getBoundingClientRect();
    return performance.now() - start;
  });
  await page.waitForTimeout(100); // it listens now
  await page.getByRole('tab', { name: 'Karten mit Guthaben' }).click();
  return drawn;
}

const slowly = `of ${ACCOUNTS} cards with money on them, in a slow browser`;

export const opening: Figure = {
  name: `The first sight ${slowly}`,
  prepare: openCards,
  run: draw,
  runs: 10,
  limit: ONE_FRAME,
};

export const tap: Figure = {
  name: `A tap on one ${slowly}`,
  run: async () => {
    const { page } = slow;
    const time = await pressTime(page, 'main button:has(strong)');
    await page.getByRole('dialog').waitFor();
    // The dialog has to be gone before the next run, or it would cover the card to be tapped. The
    // time is already taken.
    await page.keyboard.press('Escape');
    await page.getByRole('dialog').waitFor({ state: 'hidden' });
    return time;
  },
  runs: 20,
  limit: ONE_FRAME,
  finish: () => slow.close(),
};
