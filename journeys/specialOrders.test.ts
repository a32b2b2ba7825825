/*
 * Takes a special order from intake to pickup over two registers and checks the money and the
 * stock in the books at the end. The first register reserves the piece and takes a deposit, the
 * second finds the order by scanning, charges the rest and links the sale to it. The helpers for
 * signing in and paying come from counter.ts.
 */
import { expect, type Page } from '@playwright/test';
import { changeTrade } from '../demo/changeTrade.ts';
import { payInCash, press, signIn } from './counter.ts';
import { scan, test } from './shop.ts';

async function openSpecialOrders(page: Page): Promise<void> {
  await press(page, /^Rep\/Sonderbest/);
  await page.getByRole('tab', { name: 'Sonderbestellungen' }).click();
}

test('a necklace is reserved against a deposit, and another register charges the rest', async ({
  page,
  secondPage,
  shop,
}) => {
  test.slow(); // four sales at two registers
  const { shop: books } = shop.service;
  // Switches the shop's goods before any page is opened, so both registers load the jewellery from
  // the start.
  changeTrade(books);
  await page.goto('/');
  await signIn(page);

  await openSpecialOrders(page);
  await press(page, 'Neue Sonderbestellung');
  const intake = page.getByRole('dialog', { name: 'Neue Sonderbestellung' });
  await intake.getByLabel('Telefon').fill('079 555 21 14');
  await intake.getByRole('button', { name: /Kunde erkannt: Nina Baumann/ }).click();
  await intake.getByRole('textbox', { name: /Vitrinenstück/ }).fill('collier');
  await intake.getByRole('button', { name: /Perlencollier.*Bestand: 3/ }).click();
  // The price is filled in from the chosen piece; nobody has typed it.
  await expect(intake.getByLabel('Zielpreis (CHF)')).toHaveValue('900.00');
  await intake.getByRole('button', { name: 'Anlegen' }).click();

  const order = page.getByRole('dialog', { name: 'SB-213' });
  await order.getByRole('button', { name: 'Eingetroffen' }).click();
  await order.getByRole('button', { name: 'Anzahlung kassieren' }).click();
  const amount = page.getByRole('dialog', { name: 'Anzahlung (CHF)' });
  // The keypad is pressed digit by digit: 3, 0, 0 stands for CHF 300.00, stored as 30000 cents.
  for (const digit of '300') await amount.getByRole('button', { name: digit, exact: true }).click();
  await amount.getByRole('button', { name: 'Bestätigen' }).click();
  await payInCash(page, '300.00');
  await expect(page.getByText('Anzahlung CHF 300.00 verbucht — Restbetrag aktualisiert.')).toBeVisible();
  await press(page, 'Ohrschmuck');
  // Two unrelated sales come between deposit and rest, so the order's own sales no longer lie next
  // to each other in the books.
  for (const _customer of [1, 2]) {
    await press(page, /^Creolen/);
    await payInCash(page, '89.00');
  }

  await signIn(secondPage);
  await openSpecialOrders(secondPage);
  await scan(secondPage, 'ASB/213'); // as a scanner types it that knows another keyboard
  await secondPage.getByRole('button', { name: /Perlencollier/ }).click();
  const sameOrder = secondPage.getByRole('dialog', { name: 'SB-213' });
  // 900 less the deposit of 300 leaves 600. Label and amount touch because the text of
  // neighbouring elements is joined without a space.
  await expect(sameOrder).toContainText('Restbetrag (CHF)CHF 600.00');
  await sameOrder.getByRole('button', { name: 'Rest kassieren' }).click();
  await secondPage.getByRole('alertdialog').getByRole('button', { name: 'Rest kassieren' }).click();
  await payInCash(secondPage, '600.00');

  await openSpecialOrders(secondPage);
  await press(secondPage, 'Verknüpfen & abgeholt');
  await expect(secondPage.getByText('Bon verknüpft — als abgeholt markiert.')).toBeVisible();
  const necklace = books.specialOrders.at(-1);
  // The order must point to the latest sale, which is the payment of the rest, and must hold the
  // deposit just once.
  expect(necklace).toMatchObject({
    status: 'PICKED_UP',
    orderId: books.orders.at(-1)?.id,
    deposits: [{ cents: 30000 }],
  });
  // One of three pieces is gone and nothing stays reserved. Had the pickup left the reservation
  // standing, a piece on the shelf would seem unavailable.
  expect(books.stock.find(({ productId }) => productId === 'perlencollier')).toMatchObject({
    quantity: 2,
    reservedQuantity: 0,
  });
});
