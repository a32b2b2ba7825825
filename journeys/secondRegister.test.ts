/*
 * Uses two registers on one shop to see what happens when both hold the same bill, or when one of
 * them is locked. Both load the bill before either pays, so the second one works with a state that
 * is out of date. What the service accepted is read from the shop's own orders and lock. Only the
 * first page is sent to the start page here; the second must come from the fixture already opened.
 */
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
  // Waits until the bill is in the cart, so that both registers hold the same CHF 27.00 before one
  // goes on.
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
  // The guest hands over 50 for 27.00. The order must record the 2700 cents of the bill, not the
  // 5000 that were given.
  await dialog.getByRole('button', { name: '50', exact: true }).click();
  await dialog.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await expect(dialog).toBeHidden();

  await press(secondPage, /^Kassieren CHF/);
  await expect(secondPage.getByRole('alertdialog', { name: 'Bon auf anderem Gerät geändert' })).toBeVisible();
  expect(ticket).toMatchObject({ ticketStatus: 'PAID', payments: [{ amountCents: 2700 }] });
});

test('cash that was taken without network for a bill that is paid already is to be given back', async ({
  page,
  secondPage,
}) => {
  const payInCash = async (at: Page) => {
    await press(at, /^Kassieren CHF/);
    const dialog = at.getByRole('dialog', { name: 'Kassieren' });
    await dialog.getByRole('button', { name: 'Passend' }).click();
    await dialog.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
    await expect(dialog).toBeHidden();
  };
  await page.goto('/');
  await openTable(page);
  await openTable(secondPage);
  // Cuts off the second register alone. It takes the cash first, but the first register's payment
  // reaches the service before it.
  await secondPage.route('**/service/**', (route) => route.abort());
  await payInCash(secondPage);
  await payInCash(page);

  // The same pattern takes the block away again. The waiting payment is sent in the register's own
  // time, hence the minute of patience below.
  await secondPage.unroute('**/service/**');
  const alert = secondPage.getByRole('alertdialog', { name: 'Buchungen nicht gesendet' });
  await expect(alert).toContainText('1 Buchung(en)', { timeout: 60_000 });
  await alert.getByRole('button', { name: 'Details anzeigen' }).click();
  await expect(secondPage.getByRole('dialog', { name: 'Nicht gesendete Buchungen' })).toContainText(
    'Hat der Gast zweimal bezahlt, bitte zurückgeben.',
  );
});

test('a register that locks keeps the other one from nothing', async ({ page, secondPage, shop }) => {
  const { lock, orders } = shop.service.shop;
  // Copies the number of orders now; the array itself grows with the sale.
  const { length } = orders;
  await page.goto('/');
  for (const at of [page, secondPage]) {
    await press(at, 'Sandra Keller');
    await typePin(at, '1111');
  }
  await press(page, /^Espresso/);
  await press(secondPage, 'PAUSE');
  await press(secondPage, /^Kasse sperren/);
  await press(secondPage, 'Kasse sperren / Mitarbeiterwechsel');
  await expect(secondPage.getByRole('heading', { name: 'Kasse ist gesperrt' })).toBeVisible();
  // The lock of the shop has to stay open although one register shows itself as locked.
  await expect.poll(() => lock.locked).toBe(false);

  await press(page, /^Kassieren CHF/);
  const dialog = page.getByRole('dialog', { name: 'Kassieren' });
  await dialog.getByRole('button', { name: 'Passend' }).click();
  await dialog.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await expect.poll(() => orders).toHaveLength(length + 1);
  await expect(secondPage.getByRole('heading', { name: 'Kasse ist gesperrt' })).toBeVisible();
});
