import { type Figure, ONE_FRAME } from './figure.ts';
import { enlarge, scanProducts } from './manyProducts.ts';
import { openingTime, openSlowPage, pressTime, typingTime } from './slowPage.ts';

const LINES = 200;

let slow: Awaited<ReturnType<typeof openSlowPage>>;

/** Opens the selling screen of a shop with so many products. */
async function openScreen(products: number): Promise<void> {
  slow = await openSlowPage();
  const { page, service } = slow;
  service.shop.menu = enlarge(service.shop.menu, products);
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  for (const digit of '1111') await page.getByRole('button', { name: digit, exact: true }).click();
  await firstProduct().waitFor();
}

const firstProduct = () => slow.page.getByRole('button', { name: /^Buttergipfel 0/ });

const press = (buttons: string): Promise<number> => pressTime(slow.page, buttons);

const at = (products: string) => `with ${products} products, in a slow browser`;
const TILES = 'section [data-index] button:first-child';

/** Opens the page anew, with somebody signed in, until its products can be tapped. */
const reopen = (): Promise<number> => openingTime(slow.page, 'Buttergipfel 0');

/** The longest time for which the page then takes no tap. */
async function longestPause(): Promise<number> {
  await reopen();
  return slow.page.evaluate(async () => {
    let longest = 0;
    const watch = new PerformanceObserver((list) => {
      longest = Math.max(longest, ...list.getEntries().map(({ duration }) => duration));
    });
    watch.observe({ type: 'longtask' });
    await new Promise((resolve) => setTimeout(resolve, 5000));
    return longest;
  });
}

const noPause = { name: 'what nobody feels', milliseconds: 100 };

export const opening: Figure = {
  name: `The page until its products show, ${at('5,000')}`,
  prepare: () => openScreen(5_000),
  run: reopen,
  runs: 3,
  limit: { name: 'what nobody waits for', milliseconds: 1000 },
};

export const pause: Figure = {
  name: `The longest pause right after, ${at('5,000')}`,
  run: longestPause,
  runs: 3,
  limit: noPause,
};

export const category: Figure = {
  name: `A tap on a category, ${at('5,000')}`,
  run: () => press('main nav button'),
  runs: 30,
  limit: { name: 'what feels instant', milliseconds: 100 },
};

let word = '';
export const search: Figure = {
  name: `A letter typed into the search until its hits show, ${at('5,000')}`,
  prepare: async () => {
    await slow.page.getByRole('button', { name: 'Produkt suchen' }).click();
    await slow.page.getByRole('textbox', { name: 'Produkt suchen' }).waitFor();
  },
  run: () => {
    // "b", "bü", ..., and anew.
    word = 'bürli 49'.slice(0, (word.length % 8) + 1);
    return typingTime(slow.page, word);
  },
  runs: 40,
  limit: { name: 'what feels instant', milliseconds: 50 },
};

export const product: Figure = {
  name: `A tap on a product until its line is laid out under ${LINES} others, ${at('5,000')}`,
  prepare: async () => {
    await slow.page.keyboard.press('Escape');
    await scanProducts(slow.page, LINES);
  },
  run: () => press(TILES),
  runs: 50,
  limit: ONE_FRAME,
};

export const productOfMany: Figure = {
  name: `The same ${at('50,000')}`,
  prepare: async () => {
    await slow.close();
    await openScreen(50_000);
    await scanProducts(slow.page, LINES);
  },
  run: () => press(TILES),
  runs: 50,
  limit: ONE_FRAME,
};

export const openingOfMany: Figure = {
  name: `The page until its products show, ${at('50,000')}`,
  run: reopen,
  runs: 3,
  limit: { name: 'what nobody minds once a day', milliseconds: 3000 },
};

export const pauseOfMany: Figure = {
  name: `The longest pause right after, ${at('50,000')}`,
  run: longestPause,
  runs: 3,
  limit: noPause,
  finish: () => slow.close(),
};
