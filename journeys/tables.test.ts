import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();

async function openTables(page: Page, name = 'Sandra Keller', pin = '1111'): Promise<void> {
  await page.goto('/');
  await press(page, name);
  await typePin(page, pin);
  await press(page, /^Tische/);
  await expect(page.getByRole('heading', { name: 'Tischübersicht' })).toBeVisible();
}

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
  await page.getByRole('alertdialog', { name: 'Erfolgreich' }).getByRole('button').click();
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();

  await press(page, /^Tische/);
  await expect(table(page, '4')).toContainText('Mein Tisch');
  await tapTable(page, '4');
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
