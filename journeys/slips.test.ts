/*
 * Counts the sheets that leave the receipt printer through a paid sale and a cart that is still
 * open. Each print must add exactly one sheet, so the expected numbers depend on the order of the
 * steps.
 */
import { expect } from '@playwright/test';
import { test, typePin } from './shop.ts';

test('a sale prints as a present, and the next cart before it is paid', async ({ page, shop }) => {
  // The array is taken once and read again later, so it must be the one the printer keeps adding
  // to.
  const { sheets } = shop.service.printer;
  const addEspresso = () => page.getByRole('button', { name: /^Espresso CHF/ }).click();
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await addEspresso();
  await page.getByRole('button', { name: /^Kassieren CHF/ }).click();
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await payment.getByRole('button', { name: 'Passend' }).click();
  await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await page.getByRole('button', { name: 'Ohne Stempel weiter' }).click();
  await page.getByRole('button', { name: 'Geschenk-Bon' }).click();
  await expect.poll(() => sheets.length).toBe(1);
  await page.getByRole('button', { name: 'Fertig' }).click();

  await addEspresso();
  await page.getByRole('button', { name: 'Bestellticket' }).click();
  await expect.poll(() => sheets.length).toBe(2);
  await page.getByRole('button', { name: 'Bon drucken' }).click();
  await expect(page.getByText('Bon gedruckt · NOCH NICHT BEZAHLT')).toBeVisible();
  // The present slip, the order ticket and the unpaid bill make three, and the payment itself has
  // printed nothing.
  expect(sheets).toHaveLength(3);
});
