import { expect } from '@playwright/test';
import { orderArrives } from '../demo/arrivals.ts';
import { test, typePin } from './shop.ts';

test('a guest orders at the table: accepted, cooked, printed once more, and paid at the register', async ({
  page,
  shop,
}) => {
  test.slow();
  const { shop: books, kitchenPrinter } = shop.service;
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await page.getByRole('button', { name: /^Bestellungen/ }).click();
  const order = orderArrives(
    books,
    { source: 'QR', paymentMethod: 'at_store', fulfillmentType: 'DINE_IN', tableNumber: '7' },
    { tagessuppe: 2 },
  );
  const number = order.orderNumber;
  // What has just taken the place of another card takes no tap.
  await expect(async () => {
    await page.getByRole('button', { name: `Annehmen ${number}` }).click();
    await expect.poll(() => order.status, { timeout: 2000 }).toBe('CONFIRMED');
  }).toPass();
  await page.getByRole('heading', { name: 'Tisch 7' }).click({ force: true }); // the whole card opens the details
  const details = page.getByRole('dialog', { name: number });
  await expect(details).toContainText('Diese Bestellung wurde nicht bezahlt!');
  await details.getByRole('button', { name: 'Schliessen' }).click();

  await page.getByRole('button', { name: 'Küche', exact: true }).click();
  await page.getByRole('button', { name: `Küchenbon erneut drucken — ${number}` }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Drucken', exact: true }).click();
  await expect.poll(() => kitchenPrinter.sheets.at(-1)?.lines.join('\n')).toMatch(/NACHDRUCK.*2x Tagessuppe/s);

  for (const step of ['Start', 'Bereit', 'Abschliessen'])
    await page.getByRole('button', { name: `${step} — ${number}` }).click();
  const unpaid = page.getByRole('alertdialog', { name: 'Noch nicht bezahlt' });
  await unpaid.getByRole('button', { name: 'An Kasse laden' }).click();
  await expect(page.getByRole('button', { name: /^Kassieren CHF/ })).toBeVisible();
});
