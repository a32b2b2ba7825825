import type { Page } from '@playwright/test';
import type { Category } from '../../demo/goods/product.ts';
import { test } from '../../journeys/shop.ts';

const SLOWED_DOWN = 4;
const CATEGORIES = 25;
const LINES = 200;
const RUNS = 40;

/** The demonstration's simplest bread and rolls, again and again under names and codes of their own. */
function enlarge(menu: Category[], count: number): Category[] {
  const goods =
    menu.find(({ name }) => name === 'Backwaren')?.products.filter(({ variants, unit }) => !variants.length && !unit) ??
    [];
  return Array.from({ length: CATEGORIES }, (_, category) => ({
    ...(menu[0] as Category),
    id: `category-${category}`,
    name: `Kategorie ${category}`,
    products: Array.from({ length: count / CATEGORIES }, (_, index) => {
      const number = category * (count / CATEGORIES) + index;
      const model = goods[number % goods.length] as (typeof goods)[number];
      return { ...model, id: `p${number}`, name: `${model.name} ${number}`, ean: String(7_600_000_000_000 + number) };
    }),
  }));
}

/** Scans the first products, each a line of its own. */
const scanLines = (page: Page) =>
  page.evaluate((lines) => {
    for (let number = 0; number < lines; number++)
      for (const key of [...String(7_600_000_000_000 + number), 'Enter'])
        document.dispatchEvent(new KeyboardEvent('keyup', { key }));
  }, LINES);

/** The median time from a press until the screen that follows from it is laid out, in milliseconds. */
const press = (page: Page, selector: string, runs = RUNS) =>
  page.evaluate(
    async ([wanted, times]) => {
      const taken: number[] = [];
      for (let run = 0; run < times; run++) {
        const buttons = document.querySelectorAll<HTMLElement>(wanted);
        await new Promise((next) => requestAnimationFrame(() => setTimeout(next)));
        const start = performance.now();
        buttons[run % buttons.length]?.click();
        await null; // what React still had to do
        document.body.getBoundingClientRect();
        taken.push(performance.now() - start);
      }
      return taken.sort((one, other) => one - other)[Math.floor(times / 2)] ?? Number.NaN;
    },
    [selector, runs] as const,
  );

for (const products of [5_000, 50_000])
  test(`${products} products`, async ({ page, shop: { service } }) => {
    const say = (what: string, ms: number) => console.log(`  ${what}: ${ms.toFixed(1)} ms`);
    service.shop.menu = enlarge(service.shop.menu, products);
    console.log(`The selling screen with ${products} products, in a browser slowed down ${SLOWED_DOWN} times`);
    const browser = await page.context().newCDPSession(page);
    await browser.send('Emulation.setCPUThrottlingRate', { rate: SLOWED_DOWN });

    await page.goto('/');
    await page.getByRole('button', { name: 'Sandra Keller' }).click();
    for (const digit of '1111') await page.getByRole('button', { name: digit, exact: true }).click();
    const tile = page.getByRole('button', { name: /^Buttergipfel 0/ });
    await tile.waitFor();
    await page.reload();
    await tile.waitFor();
    say('From opening the page to its products', await page.evaluate(() => performance.now()));
    say('Another category', await press(page, 'nav button'));
    say('A tap on a product, into an empty cart', await press(page, 'section [data-index] button:first-child', 1));
    await scanLines(page);
    await page
      .getByRole('listitem')
      .nth(LINES - 1)
      .waitFor();
    say(
      `A tap on a product, into a cart of ${LINES} lines`,
      await press(page, 'section [data-index] button:first-child'),
    );
  });
