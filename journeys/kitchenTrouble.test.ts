/*
 * Follows one order that arrives from outside through a kitchen printer without paper, a reload of
 * the page and a later reprint. `orderArrives` puts the order into the service's books, the popup
 * accepts it, and the sheets of three printers show who got what. The kitchen's failure has to
 * stay open until its bon is printed, and the printers that worked must not print again because of
 * it.
 */
import { expect } from '@playwright/test';
import { orderArrives } from '../demo/arrivals.ts';
import { test, typePin } from './shop.ts';

test('an accepted order outlives a kitchen printer without paper and a power cut, and its bon says that it may be the second', async ({
  page,
  shop,
}) => {
  test.slow();
  const { kitchenPrinter, barPrinter, printer, shop: books } = shop.service;
  const failure = page.getByRole('alertdialog', { name: 'Drucken fehlgeschlagen' });
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await kitchenPrinter.setTrouble('paperOut', true);
  const order = orderArrives(books, { paymentMethod: 'at_store' }, { tagessuppe: 2, espresso: 1 });
  const popup = page.getByRole('dialog', { name: `NEUE BESTELLUNG ${order.orderNumber}` });
  // The first press leads to the choice of minutes, and the button of the same name then confirms
  // it.
  await popup.getByRole('button', { name: 'Annehmen' }).click();
  await popup.getByRole('button', { name: '20 Min.' }).click();
  await popup.getByRole('button', { name: 'Annehmen' }).click();
  await expect(failure).toContainText('Küche');
  // Kitchen, bar and main printer, in this order: one empty printer must not hold up the other
  // two.
  await expect.poll(() => [kitchenPrinter, barPrinter, printer].map(({ sheets }) => sheets.length)).toEqual([0, 1, 1]);

  // The power goes before anybody has answered.
  await page.reload();
  await expect(failure).toContainText('Küche');
  // Still without paper, so this retry has to fail and bring the same message back.
  await failure.getByRole('button', { name: 'Erneut drucken' }).click();
  await expect(failure).toContainText('Küche');
  await kitchenPrinter.setTrouble('paperOut', false);
  await failure.getByRole('button', { name: 'Erneut drucken' }).click();
  await expect
    .poll(() => kitchenPrinter.sheets.map(({ lines }) => lines.join('\n')))
    .toEqual([expect.stringMatching(/Kopie.*2x Tagessuppe/s)]);
  await expect(failure).toBeHidden();
  // Neither the reload nor the two retries made these print a second time.
  expect([barPrinter, printer].map(({ sheets }) => sheets.length)).toEqual([1, 1]);

  await page.getByRole('button', { name: 'Küche', exact: true }).click();
  await kitchenPrinter.setTrouble('paperOut', true);
  await page.getByRole('button', { name: `Küchenbon erneut drucken — ${order.orderNumber}` }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Drucken', exact: true }).click();
  await expect(page.getByRole('alertdialog')).toBeVisible();
  await kitchenPrinter.setTrouble('paperOut', false);
  await page.getByRole('alertdialog').getByRole('button', { name: 'Erneut drucken' }).click();
  // The reprint covers both bons of the order, so each count rises from 1 to 2. The retry after
  // the new failure repeats just the kitchen's part.
  await expect.poll(() => [kitchenPrinter, barPrinter].map(({ sheets }) => sheets.length)).toEqual([2, 2]);
});
