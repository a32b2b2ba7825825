import { changeTrade } from '../demo/changeTrade.ts';
import { type Figure, ONE_FRAME } from './figure.ts';
import { enlarge } from './manyProducts.ts';
import { openSlowPage, typingTime } from './slowPage.ts';

const MANY = 5_000;

let slow: Awaited<ReturnType<typeof openSlowPage>>;

async function openStock(): Promise<void> {
  slow = await openSlowPage();
  const { page, service } = slow;
  const { shop } = service;
  const goods = enlarge(shop.menu, MANY).flatMap(({ products }) => products);
  changeTrade(shop);
  shop.otherMenu = [{ ...(shop.otherMenu[0] as (typeof shop.menu)[number]), products: goods }];
  shop.stock = goods.map(({ id }, at) => ({
    productId: id,
    quantity: at % 50,
    reservedQuantity: at % 3,
    reorderPoint: 5,
    elsewhere: 0,
  }));
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  for (const digit of '1111') await page.getByRole('button', { name: digit, exact: true }).click();
  await page.getByRole('button', { name: 'Lager', exact: true }).click();
  await firstRow().waitFor();
}

const firstRow = () => slow.page.getByRole('button', { name: /^Buttergipfel 0/ });

/** The longest time between two frames while the list is loaded and drawn anew. */
const longestFrame = (): Promise<number> =>
  slow.page.evaluate(async () => {
    const [stock, movements] = document.querySelectorAll<HTMLElement>('[role="tab"]');
    const frame = () => new Promise<number>((next) => requestAnimationFrame(next));
    movements?.click();
    await frame();
    stock?.click();
    let longest = 0;
    let last = await frame();
    for (let drawn = 0; drawn < 3; ) {
      const at = await frame();
      longest = Math.max(longest, at - last);
      last = at;
      if (document.querySelector('[data-index]')) drawn += 1;
    }
    return longest;
  });

export const drawing: Figure = {
  name: 'The first drawing of 5,000 goods in stock, in a slow browser',
  prepare: openStock,
  run: longestFrame,
  runs: 20,
  limit: ONE_FRAME,
};

let word = '';
export const search: Figure = {
  name: 'A letter typed above them',
  prepare: () => slow.page.getByRole('textbox', { name: 'Artikel suchen (Name)' }).click(),
  run: () => {
    word = 'gipfel 49'.slice(0, (word.length % 9) + 1);
    return typingTime(slow.page, word);
  },
  runs: 30,
  limit: ONE_FRAME,
  finish: () => slow.close(),
};
