import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

const dialogOf = (page: Page) => page.getByRole('dialog', { name: 'Kassieren' });

/** Sells three coffees for CHF 14.50 and goes to the payment. */
async function checkout(page: Page): Promise<void> {
  for (const name of ['Espresso', 'Café Crème', 'Schale'])
    await page.getByRole('button', { name: new RegExp(`^${name} CHF`) }).click();
  await page.getByRole('button', { name: 'Kassieren CHF 14.50' }).click();
  await expect(dialogOf(page).getByRole('status', { name: 'Zu bezahlen' })).toHaveText('CHF 14.50');
}

async function signIn(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
}

test('50 francs in cash, with the change to be read', async ({ page, shop }) => {
  const { orders } = shop.service.shop;
  await signIn(page);
  await checkout(page);
  const dialog = dialogOf(page);
  const payKey = dialog.getByRole('button', { name: 'Bargeld - Abschliessen' });
  await expect(payKey).toBeDisabled();
  await dialog.getByRole('button', { name: '50', exact: true }).click();
  await expect(dialog.getByText('CHF 35.50')).toBeVisible();
  await payKey.dblclick();
  await expect(dialog).toBeHidden();
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
  expect(orders.filter(({ payments: [payment] }) => payment?.givenCents === 5000)).toHaveLength(1);
});

test('a guest pays in three parts, and a closed dialog forgets none of them', async ({ page, shop }) => {
  await signIn(page);
  await checkout(page);
  const dialog = dialogOf(page);
  await dialog.getByRole('switch', { name: 'Geteilte Zahlung' }).click();
  await dialog.getByRole('button', { name: '5', exact: true }).click();
  await dialog.getByRole('button', { name: '+ CHF 5.00 · Bargeld' }).click();
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Trotzdem schliessen' }).click();
  await page.getByRole('button', { name: 'Kassieren CHF 14.50' }).click();

  await expect(dialog.getByText('Restbetrag CHF 9.50')).toBeVisible();
  await dialog.getByRole('button', { name: 'Karte extern' }).click();
  await dialog.getByRole('button', { name: '4', exact: true }).click();
  await dialog.getByRole('button', { name: 'Ja' }).click();
  await dialog.getByRole('button', { name: 'Bargeld', exact: true }).click();
  await dialog.getByRole('button', { name: '1', exact: true }).click();
  await dialog.getByRole('button', { name: '0', exact: true }).click();
  await dialog.getByRole('button', { name: '+ CHF 5.50 · Bargeld' }).click();
  await expect(dialog.getByText('CHF 4.50')).toBeVisible();
  await dialog.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await expect(dialog).toBeHidden();
  const payments = shop.service.shop.orders.at(-1)?.payments.map(({ amountCents }) => amountCents);
  expect(payments).toEqual([500, 400, 550]);
});

test('without the service the sale goes on, and reaches the books later', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  const { length } = books.orders;
  await page.clock.install();
  await signIn(page);
  await checkout(page);
  const dialog = dialogOf(page);
  // The payment types are there.
  await expect(dialog.getByRole('button', { name: 'Passend' })).toBeVisible();
  books.failures = [{ kind: 'unreachable' }];
  await dialog.getByRole('button', { name: 'Passend' }).click();
  await dialog.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await expect(dialog).toBeHidden();
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
  expect(books.orders).toHaveLength(length);

  books.failures = [];
  await page.clock.runFor(60_000);
  await expect.poll(() => books.orders.length).toBe(length + 1);
});
