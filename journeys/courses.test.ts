/*
 * Follows the dishes of one table from the cart to the kitchen and bar printers. One register
 * orders three courses and parks the table, a second one calls up course two and adds a coffee,
 * and the first one takes the payment. After each of these steps the complete output of both
 * printers is compared, so a missing sheet shows up as well as a repeated one.
 */
import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();

async function signIn(page: Page): Promise<void> {
  await press(page, 'Sandra Keller');
  await typePin(page, '1111');
}

async function order(page: Page, category: RegExp, dish: string): Promise<void> {
  await press(page, category);
  await press(page, new RegExp(`^${dish} CHF`));
}

/** Says with which course a dish in the cart is served. */
async function serveWith(page: Page, dish: string, course: string): Promise<void> {
  await page
    .getByRole('complementary', { name: 'Warenkorb' })
    .getByRole('button', { name: new RegExp(`^${dish}`) })
    .click();
  const options = page.getByRole('dialog');
  await options.getByRole('button', { name: course }).click();
  await options.getByRole('button', { name: /^Speichern/ }).click();
}

async function park(page: Page): Promise<void> {
  await press(page, 'Parken');
  // The empty cart shows that parking is done, so the next step can't run into the old order.
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
}

test('each dish of a table reaches the kitchen once, in its course, over two registers', async ({
  page,
  secondPage,
  shop,
}) => {
  test.slow(); // one guest after the other at two registers
  const { kitchenPrinter, barPrinter, shop: books } = shop.service;
  // Must be switched on before the page is opened and the first order is typed in.
  books.features.coursePrintSplit = true;
  // Reduces each sheet to its course heading and its counted dishes, so a sheet reads 'GANG 1, 1x
  // Lachsbagel'. The kitchen's list comes first, the bar's second.
  const papers = () =>
    [kitchenPrinter, barPrinter].map(({ sheets }) =>
      sheets.map(({ lines }) => lines.filter((line) => /^(GANG|\d+x) /.test(line)).join(', ')),
    );
  await page.goto('/');
  await signIn(page);
  for (const [at, dish] of ['Lachsbagel', 'Tagessuppe', 'Käsewähe'].entries()) {
    // The index is 0 for the bagel, which picks the sandwiches and '1. Gang'; 1 and 2 pick the
    // warm kitchen and the courses two and three.
    await order(page, at ? /^Warme Küche/ : /^Sandwiches/, dish);
    await serveWith(page, dish, `${at + 1}. Gang`);
  }
  await park(page);
  await expect.poll(papers).toEqual([['GANG 1, 1x Lachsbagel'], []]);
  // The ticket number is how both registers find this table again among the parked ones.
  const number = books.orders.at(-1)?.ticketNumber ?? '';

  await signIn(secondPage);
  await press(secondPage, /^Bons/);
  await press(secondPage, 'Gang 2 vorbereiten');
  await expect.poll(papers).toEqual([['GANG 1, 1x Lachsbagel', 'GANG 2, 1x Tagessuppe'], []]);
  // force skips the check that the text itself would receive the click.
  await secondPage.getByText(number, { exact: true }).click({ force: true });
  await order(secondPage, /^Heissgetränke/, 'Espresso');
  await park(secondPage);
  const all = ['GANG 1, 1x Lachsbagel', 'GANG 2, 1x Tagessuppe'];
  // Parking again prints the new coffee at the bar and must not repeat the courses already sent.
  await expect.poll(papers).toEqual([all, ['1x Espresso']]);

  await press(page, /^Bons/);
  await page.getByText(number, { exact: true }).click({ force: true });
  await press(page, /^Kassieren CHF/);
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await payment.getByRole('button', { name: 'Passend' }).click();
  await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await press(page, 'Ohne Stempel weiter');
  // Nobody has called up course three; paying sends what is left to the kitchen.
  await expect.poll(papers).toEqual([[...all, 'GANG 3, 1x Käsewähe'], ['1x Espresso']]);
});
