/*
 * Plays a hairdresser's day in the browser against a service whose books the test can read and
 * change directly. The first appointment is paid and linked by the service; for the second that is
 * switched off, so the page has to ask. At the end a pending request is confirmed. The steps build
 * on each other, since each sale becomes the last order, with which the appointment is then
 * compared.
 */
import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();

/**
 * Needs a sale with something to pay on the screen, and leaves the receipt closed, so that the
 * next step can start from the menu.
 */
async function payInCash(page: Page): Promise<void> {
  await press(page, /^Kassieren CHF/);
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await payment.getByRole('button', { name: 'Passend' }).click();
  await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await page.getByRole('complementary', { name: 'Kassenbon' }).getByRole('button', { name: 'Fertig' }).click();
}

test('a hairdresser is paid what is left of an appointment, and links another one by hand', async ({ page, shop }) => {
  test.slow(); // two sales, from the list to the link
  const { shop: books } = shop.service;
  books.features.businessMode = 'service';
  await page.goto('/');
  await press(page, 'Sandra Keller');
  await typePin(page, '1111');
  const open = (customer: string) => page.getByRole('listitem').filter({ hasText: customer });

  await press(page, /^Termine/);
  await open('Schwarzenberger').getByRole('button', { name: 'Kassieren CHF 160.00' }).click();
  // 240 less the 80 paid online leaves the 160 on the button.
  await expect(page.getByText('Gesamt CHF 240.00, online bezahlt CHF 80.00')).toBeVisible();
  await payInCash(page);
  await expect(page.getByText('Termin T-1019 ist als bezahlt verknüpft.')).toBeVisible();
  expect(books.appointments[1]?.orderId).toBe(books.orders.at(-1)?.id);

  // From here on a sale no longer marks its appointment as paid, which brings up the question
  // further down.
  books.linksAppointments = false;
  await press(page, /^Termine/);
  await expect(open('Schwarzenberger')).toContainText('Bezahlt');
  await open('Urs Lüthi').getByRole('button', { name: 'Kassieren' }).click();
  const amount = page.getByRole('dialog', { name: 'Kassieren — T-1022' });
  // 7000 is above the price and gets the warning; two deletions leave 70, which can be confirmed.
  for (const digit of '7000') await amount.getByRole('button', { name: digit, exact: true }).click();
  await expect(amount).toContainText('höher als der Gesamtpreis');
  for (let deleted = 0; deleted < 2; deleted++) await amount.getByRole('button', { name: 'Löschen' }).click();
  await amount.getByRole('button', { name: 'Bestätigen' }).click();
  await payInCash(page);

  await press(page, /^Termine/);
  // Coming back to the list raises the question, as the sale is done but its appointment still has
  // no order.
  await expect(page.getByText(/^Termin T-1022 mit Bon #.+ verknüpfen\?$/)).toBeVisible();
  await press(page, 'Verknüpfen');
  await expect(page.getByText('Termin mit dem Bon verknüpft — als bezahlt markiert.')).toBeVisible();
  expect(books.appointments[4]?.orderId).toBe(books.orders.at(-1)?.id);

  await press(page, 'OK');
  const request = books.appointments.find(({ status }) => status === 'PENDING');
  // A day ahead, so that the request is among the coming ones whenever the test runs.
  if (request) request.at = Date.now() + 24 * 3_600_000;
  await press(page, 'Terminbuchungen');
  await page.getByRole('tab', { name: 'Kommende' }).click();
  await press(page, 'Bestätigen');
  await page.getByRole('alertdialog').getByRole('button', { name: 'Bestätigen' }).click();
  // The status is read from the service's books, not from the page, so it has to be polled until
  // the request has arrived.
  await expect.poll(() => request?.status).toBe('CONFIRMED');
});
