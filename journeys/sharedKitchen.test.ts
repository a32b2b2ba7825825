/*
 * Drives two register pages and a simulated handheld against one table and checks what the kitchen
 * and bar printers put out after every round. The handheld is no page here: its orders go straight
 * into the shop's books through opensTable and addsToTable. Each check compares the complete list
 * of papers, so a dish printed twice fails just like a missing one. The steps build on one
 * another, because the sheets pile up from the first order to the payment.
 */
import { expect, type Page } from '@playwright/test';
import { addsToTable, opensTable } from '../demo/staff/handheld.ts';
import { test, typePin } from './shop.ts';

/**
 * A string must match the whole name, while a pattern may match a part of it. When several buttons
 * match, the first in the document is pressed; without that choice Playwright refuses an ambiguous
 * locator.
 */
const press = (page: Page, name: string | RegExp) =>
  page
    .getByRole('button', { name, exact: typeof name === 'string' })
    .first()
    .click();

async function signIn(page: Page): Promise<void> {
  await press(page, 'Sandra Keller');
  await typePin(page, '1111');
}

/** From now on the register prints what handhelds order. */
async function printForHandhelds(page: Page): Promise<void> {
  await press(page, 'Einstellungen');
  await page.getByRole('tab', { name: 'Drucker' }).click();
  await page.getByRole('region', { name: 'Druckereinstellungen' }).getByRole('button', { name: 'Quindle' }).click();
  const ofHandhelds = page.getByRole('switch', { name: 'Quindle-Bestellungen automatisch drucken' });
  await ofHandhelds.click();
  await expect(ofHandhelds).toBeChecked();
  await press(page, 'Kasse');
}

async function loadTable(page: Page, number: string): Promise<void> {
  await press(page, 'Tisch auswählen');
  // The space after the number keeps table 1 from matching table 10.
  await press(page, new RegExp(`^${number} `));
  await press(page, 'Bestehenden Bon laden');
}

async function park(page: Page): Promise<void> {
  await press(page, 'Parken');
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
}

test('two registers and a handheld serve a table, and the kitchen reads each dish once', async ({
  page,
  secondPage,
  shop,
}) => {
  test.slow(); // a handheld's first bon waits for the register that may have opened the table
  const { kitchenPrinter, barPrinter, shop: books } = shop.service;
  // Gives one string per sheet, kitchen first and bar second, with dishes, cancellations and
  // allergies only, so headings and times can't upset the comparison.
  const papers = () =>
    [kitchenPrinter, barPrinter].map(({ sheets }) =>
      sheets.map(({ lines }) => lines.filter((line) => /^\d+x |NICHT ZUB|^Allergie/.test(line)).join(', ')),
    );
  await page.goto('/');
  for (const register of [page, secondPage]) await signIn(register);
  await printForHandhelds(page);

  const table = opensTable(books, [['tagessuppe', 3]])?.tableNumber ?? '';
  await expect.poll(papers, { timeout: 15_000 }).toEqual([['3x Tagessuppe'], []]);

  await loadTable(secondPage, table);
  await press(secondPage, /^Espresso CHF/);
  await park(secondPage);
  await expect.poll(papers).toEqual([['3x Tagessuppe'], ['1x Espresso']]);

  // One soup too many.
  await loadTable(page, table);
  const soups = page.getByRole('listitem').filter({ hasText: 'Tagessuppe' });
  await soups.getByRole('button', { name: /^Menge 3/ }).click();
  await soups.getByRole('button', { name: '− 1' }).click();
  await park(page);
  // The slip carries its warning above and below the dish, so three of its lines pass the filter.
  const cancelled = 'NICHT ZUBEREITEN, 1x Tagessuppe, NICHT ZUBEREITEN';
  await expect.poll(papers).toEqual([['3x Tagessuppe', cancelled], ['1x Espresso']]);

  const more: [string, number][] = [
    ['kaesewaehe', 1],
    ['espresso', 1],
  ];
  addsToTable(books, more, table);
  const all = [
    ['3x Tagessuppe', cancelled, '1x Käsewähe'],
    ['1x Espresso', '1x Espresso'],
  ];
  await expect.poll(papers).toEqual(all);

  await loadTable(secondPage, table);
  await press(secondPage, /^Kassieren CHF/);
  const payment = secondPage.getByRole('dialog', { name: 'Kassieren' });
  await payment.getByRole('button', { name: 'Passend' }).click();
  await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await press(secondPage, 'Ohne Stempel weiter');
  await expect(secondPage.getByRole('button', { name: 'Fertig' })).toBeVisible();
  // The papers already equal the expected list, so a poll would succeed at once. The pause gives a
  // late reprint caused by the payment time to show up.
  await page.waitForTimeout(2000);
  expect(papers()).toEqual(all);
});
