import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();

/** Somebody signs in and takes the bill of table 3 into the cart. */
async function openTable(page: Page): Promise<void> {
  await press(page, 'Sandra Keller');
  await typePin(page, '1111');
  await press(page, 'Tisch auswählen');
  await press(page, /^3 /);
  await press(page, 'Bestehenden Bon laden');
  await expect(page.getByRole('button', { name: /^Kassieren CHF/ })).toHaveText('Kassieren CHF 27.00');
}

test('a ticket that is open at two registers is paid at one of them', async ({ page, secondPage, shop }) => {
  const { orders } = shop.service.shop;
  const ticket = orders.find(({ tableNumber }) => tableNumber === '3');
  await page.goto('/');
  await openTable(page);
  await openTable(secondPage);

  await press(page, /^Kassieren CHF/);
  const dialog = page.getByRole('dialog', { name: 'Kassieren' });
  await dialog.getByRole('button', { name: '50', exact: true }).click();
  await dialog.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await expect(dialog).toBeHidden();

  await press(secondPage, /^Kassieren CHF/);
  await expect(secondPage.getByRole('alertdialog', { name: 'Bon auf anderem Gerät geändert' })).toBeVisible();
  expect(ticket).toMatchObject({ ticketStatus: 'PAID', payments: [{ amountCents: 2700 }] });
});
