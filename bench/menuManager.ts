/*
 * Measures the menu manager with 5,000 products in a slow browser: drawing its list, a letter
 * typed into its search, and a tap on a product. `openManager` enlarges the menu before the page
 * loads, signs in and gets there through the settings. The figures share this one page and have to
 * run in their order: the first opens it, and the last works on the list as the search left it,
 * then closes it.
 */
import { type Figure, ONE_FRAME } from './figure.ts';
import { enlarge } from './manyProducts.ts';
import { openSlowPage, pressTime, typingTime } from './slowPage.ts';

let slow: Awaited<ReturnType<typeof openSlowPage>>;

async function openManager(): Promise<void> {
  slow = await openSlowPage();
  const { page, service } = slow;
  service.shop.menu = enlarge(service.shop.menu, 5_000);
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  for (const digit of '1111') await page.getByRole('button', { name: digit, exact: true }).click();
  await page.getByRole('button', { name: 'Einstellungen' }).click();
  await page.getByRole('tab', { name: 'Verwaltung' }).click();
  await page.getByRole('button', { name: 'Produkte verwalten' }).click();
  await page.getByRole('button', { name: 'Buttergipfel 0' }).waitFor();
}

export const drawing: Figure = {
  name: 'The first drawing of the menu manager with 5,000 products, in a slow browser',
  prepare: openManager,
  run: async () => {
    // Leaves the products, so that the timed press on the first tab has to draw them again.
    await slow.page.getByRole('tab', { name: 'Optionsgruppen' }).click();
    return pressTime(slow.page, 'dialog [role="tab"]:first-child');
  },
  runs: 20,
  limit: ONE_FRAME,
};

let word = '';
export const search: Figure = {
  name: 'A letter typed into its search',
  prepare: () => slow.page.getByRole('textbox', { name: 'Produkt suchen…' }).click(),
  run: () => {
    // Each run has one letter more: after "bür" comes "bürl". After all 8 letters it starts again
    // with "b".
    word = 'bürli 49'.slice(0, (word.length % 8) + 1);
    return typingTime(slow.page, word);
  },
  runs: 40,
  limit: ONE_FRAME,
};

export const product: Figure = {
  name: 'A tap on a product until its editor is laid out',
  // The row marked `aria-current` is left out, so each tap opens another product than the one
  // already shown.
  run: () => pressTime(slow.page, 'dialog [data-index] button:not([aria-current])'),
  runs: 40,
  limit: ONE_FRAME,
  finish: () => slow.close(),
};
