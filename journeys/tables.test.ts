/*
 * Covers what waiters do with tables: seat guests, add to an order, move items, hand a table over,
 * split a bill and find a table far down a long list. Actions go through the page, while results
 * are read from the page and also from the orders of the demo shop. The tests share helpers that
 * sign in, open the table overview and find a table by its exact number.
 */
import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

/**
 * A string matches any part of a button's name, so several buttons can fit. The first in page
 * order is taken, where Playwright would otherwise refuse an ambiguous click.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();

async function openTables(page: Page, name = 'Sandra Keller', pin = '1111'): Promise<void> {
  await page.goto('/');
  await press(page, name);
  await typePin(page, pin);
  await press(page, /^Tische/);
  await expect(page.getByRole('heading', { name: 'Tischübersicht' })).toBeVisible();
}

/**
 * The number is anchored at both ends, so 4 does not also find 14 or 40. It goes into the pattern
 * unescaped, which suits names such as Bar 1/2.
 */
const table = (page: Page, number: string) =>
  page.getByRole('listitem').filter({ has: page.locator('strong', { hasText: new RegExp(`^${number}$`) }) });
const tapTable = (page: Page, number: string) => table(page, number).getByRole('button').first().click();

test('guests sit down, order, order more, and pay', async ({ page, shop }) => {
  test.slow(); // two orders and a payment
  const { shop: books } = shop.service;
  await openTables(page);
  await tapTable(page, '4');
  await press(page, /^Backwaren/);
  await press(page, /^Weggli CHF/);
  await press(page, 'Parken');
  await expect(page.getByText(/^Ticket gespeichert: /)).toBeVisible();
  // The parked order has left the cart, so what is rung up later comes from the table and the
  // second round.
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();

  await press(page, /^Tische/);
  await expect(table(page, '4')).toContainText('Mein Tisch');
  await tapTable(page, '4');
  // A tap on a free table leads straight to the products; on an occupied one it opens a dialog,
  // where adding to the order has to be chosen.
  await page.getByRole('dialog', { name: 'Tisch 4' }).getByRole('button', { name: 'Hinzufügen' }).click();
  await press(page, /^Backwaren/);
  await press(page, /^Weggli CHF/);
  await press(page, /^Kassieren CHF/);
  const dialog = page.getByRole('dialog', { name: 'Kassieren' });
  await dialog.getByRole('button', { name: '50', exact: true }).click();
  await dialog.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await press(page, 'Ohne Stempel weiter');
  await press(page, 'Fertig');
  expect(books.orders.at(-1)).toMatchObject({ tableNumber: '4', ticketStatus: 'PAID' });

  await press(page, /^Tische/);
  await expect(table(page, '4')).toContainText('Bezahlt · besetzt bis');
});

test('drinks move to the bar, a colleague takes the table over, and one guest pays his part', async ({
  page,
  shop,
}) => {
  test.slow(); // three ways through dialogs and a payment
  const { shop: books } = shop.service;
  // Finds whichever dialog is open at the moment. Confirmations have the role alertdialog, which
  // this does not match, hence the separate helper below.
  const dialog = page.getByRole('dialog');
  const confirm = (name: string) => page.getByRole('alertdialog').getByRole('button', { name }).click();
  await openTables(page, 'Aylin Demir', '3333');
  await press(page, 'Transferieren — Tisch 3');
  await press(page, 'Einzelne Produkte');
  await dialog.getByRole('button', { name: '2x Schale' }).click();
  await press(page, 'Verschieben zu Tisch Bar 1/2');
  await confirm('Transferieren');
  await expect(table(page, 'Bar 1/2')).toContainText('CHF 10.40');

  await tapTable(page, '3');
  await press(page, 'Tisch übergeben — Tisch 3');
  await press(page, /^An Kollegen/);
  // The table whose button was tapped is already ticked.
  await expect(dialog.getByText('1 von 3 ausgewählt')).toBeVisible();
  await dialog.getByRole('button', { name: 'Weiter' }).click();
  await dialog.getByRole('button', { name: 'Luca Brunner' }).click();
  await page.waitForTimeout(300); // the keys are deaf to the second tap of a double tap
  // Aylin signed in with 3333, so the PIN asked for here is not her own.
  await typePin(page, '2222');
  await expect(dialog.getByText('1 Tisch an Luca Brunner übergeben')).toBeVisible();
  await dialog.getByRole('button', { name: 'Schliessen' }).last().click();
  await expect(table(page, '3').getByRole('img', { name: 'Bedient von Luca Brunner' })).toBeVisible();

  await press(page, 'Teilen — Tisch 3');
  await dialog.getByRole('listitem').filter({ hasText: 'Orangensaft' }).getByRole('button', { name: '+ 1' }).click();
  await press(page, 'Kassieren (CHF 6.50)');
  await dialog.getByRole('button', { name: '50', exact: true }).click();
  await press(page, 'Bargeld - Abschliessen');
  // Passed to the poll as a function, so the orders are searched afresh on each try until the
  // payment has changed them.
  const left = () => books.orders.find(({ tableNumber, ticketStatus }) => tableNumber === '3' && ticketStatus)?.items;
  // An array has to match in length too, so the two Schalen moved to the bar may not turn up here.
  // One Orangensaft was paid and one is left.
  await expect.poll(left).toMatchObject([
    { productName: 'Buttergipfel', quantity: 2 },
    { productName: 'Orangensaft', quantity: 1 },
  ]);
});

test('of a hundred tables the last one is found at the end of the list and takes its guests', async ({
  page,
  shop,
}) => {
  const { tables } = shop.service.shop;
  const free = tables.find(({ number }) => number === '4');
  // Adds 100 copies of table 4, numbered 101 to 200, before the page loads. Were table 4 missing,
  // the loop would add none.
  for (let number = 101; free && number <= 200; number++) tables.push({ ...free, number: `${number}` });
  await openTables(page);
  await table(page, '4').hover();
  // Far more than the list is long; scrolling stops at its end, where table 200 has to be visible
  // in full.
  await page.mouse.wheel(0, 10_000);
  await expect(table(page, '200')).toBeInViewport({ ratio: 1 });
  await tapTable(page, '200');
  await expect(page.getByText('Tisch 200')).toBeVisible();
});
