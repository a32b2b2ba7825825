/*
 * Lets two registers work on the same bill at table 3 from states that have drifted apart, and
 * checks the sums in the service's books afterwards. One test parks an order while its register
 * has no network, another cancels and takes payment at the same moment. The last test seats a
 * reserved party at table 7 but settles the bill of table 3 with its deposit. All of them look the
 * order up in the books once and keep reading that object, so they rely on the service changing it
 * in place.
 */
import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

const press = (page: Page, name: string | RegExp) =>
  page
    .getByRole('button', { name, exact: typeof name === 'string' })
    .first()
    .click();

async function signIn(page: Page): Promise<void> {
  await press(page, 'Sandra Keller');
  await typePin(page, '1111');
}

async function loadTable(page: Page, number: string): Promise<void> {
  await press(page, 'Tisch auswählen');
  await press(page, new RegExp(`^${number} `));
  await press(page, 'Bestehenden Bon laden');
}

test('two waiters order for one table, one of them without network, and nothing is lost', async ({
  page,
  secondPage,
  shop,
}) => {
  const bill = shop.service.shop.orders.find(({ tableNumber }) => tableNumber === '3');
  // Kept as a number, because the items are read again from the same order after it has grown.
  const before = bill?.items.length ?? 0;
  await page.goto('/');
  for (const register of [page, secondPage]) {
    await signIn(register);
    await loadTable(register, '3');
    // Both registers hold the bill at CHF 27.00 before either adds to it, so the later order is
    // sent from an outdated view.
    await expect(register.getByRole('button', { name: /^Kassieren CHF/ })).toHaveText('Kassieren CHF 27.00');
  }
  // Cuts off the service for this page only. The page itself stays loaded and has to keep its
  // order locally.
  await secondPage.route('**/service/**', (route) => route.abort());
  await press(secondPage, /^Schale CHF/);
  await press(secondPage, 'Parken');
  await expect(secondPage.getByRole('alertdialog', { name: /^Offline geparkt/ })).toBeVisible();
  await press(secondPage, 'Schliessen');

  await press(page, /^Espresso CHF/);
  await press(page, 'Parken');
  await expect(page.getByText(/^Ticket gespeichert: /)).toBeVisible();
  // Only the espresso has reached the books by now; the Schale still waits at the register without
  // network.
  expect(bill?.items).toHaveLength(before + 1);

  await secondPage.unroute('**/service/**');
  await expect.poll(() => bill?.items.map(({ productName }) => productName), { timeout: 60_000 }).toContain('Espresso');
  // 2700 for the old bill, 450 for the espresso and 520 for the Schale make 3670 cents. Had the
  // delayed order replaced the bill instead of adding to it, the 450 would be missing.
  await expect.poll(() => bill?.totalCents, { timeout: 60_000 }).toBe(2700 + 450 + 520);
});

test('two registers cancel and take money at once: each piece is gone once', async ({ page, secondPage, shop }) => {
  const bill = shop.service.shop.orders.find(({ tableNumber }) => tableNumber === '3');
  await page.goto('/');
  for (const register of [page, secondPage]) await signIn(register);
  await loadTable(page, '3');
  // Two presses end up as one line with quantity 2, which the other register then looks for as
  // "Menge 2".
  for (let more = 0; more < 2; more++) await press(page, /^Espresso CHF/);
  await press(page, 'Parken');
  await expect(page.getByText(/^Ticket gespeichert: /)).toBeVisible();

  // One espresso is about to be sent back at one register, while a guest pays the other one apart.
  await loadTable(secondPage, '3');
  const line = secondPage.getByRole('listitem').filter({ hasText: 'Espresso' });
  await line.getByRole('button', { name: /^Menge 2/ }).click();
  // This lowers the quantity in the cart of the second register only; it is sent with "Parken"
  // further down.
  await line.getByRole('button', { name: '− 1' }).click();
  await press(page, /^Tische/);
  await page
    .getByRole('listitem')
    .filter({ has: page.locator('strong', { hasText: /^3$/ }) })
    .getByRole('button')
    .first()
    .click();
  await press(page, 'Rechnung teilen');
  const dialog = page.getByRole('dialog', { name: /^Rechnung teilen/ });
  const espresso = dialog.getByRole('listitem').filter({ hasText: 'Espresso' });
  await espresso.getByRole('button', { name: '+ 1' }).click();
  await press(page, /^Abrechnen \(|^Kassieren \(/);
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await payment.getByRole('button', { name: 'Passend' }).click();
  // Both clicks start together, so neither register can have seen the other's result. Which one
  // the service handles first is left open, and the outcome must be the same either way.
  await Promise.all([
    payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click(),
    press(secondPage, 'Parken'),
  ]);
  await expect(secondPage.getByText(/^Ticket gespeichert: /)).toBeVisible();
  await expect.poll(() => bill?.items.map(({ productName }) => productName)).not.toContain('Espresso');
  // 2700 plus two espressos at 450 made 3600; one is cancelled and one paid apart, which leaves
  // 2700. A register that wrote its own remaining count of 1 over the bill would leave 3150.
  expect(bill?.totalCents).toBe(2700);
});

test('a party that sits down at the wrong table pays there with its deposit', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  const [huber] = books.reservations;
  // Half an hour ahead of the shop's own clock. At 23:45 that is already tomorrow, which is why
  // the time is set back to now once the party is seated.
  if (huber) huber.at = books.now() + 30 * 60_000;
  const bill = books.orders.find(({ tableNumber }) => tableNumber === '3');
  await page.goto('/');
  await signIn(page);
  await press(page, 'Tisch auswählen');
  await press(page, /^7 /);
  const party = page.getByRole('dialog', { name: 'Tisch 7 · Reserviert' });
  await expect(party).toContainText('Anzahlung');
  // Pictures are taken only when SHOTS names a folder, and the viewport width in the file name
  // keeps the sizes apart.
  if (process.env.SHOTS)
    await page.screenshot({ path: `${process.env.SHOTS}/reserved-${page.viewportSize()?.width}.png` });
  await party.getByRole('button', { name: 'Gast setzen & Bon eröffnen' }).click();
  await expect(page.getByRole('button', { name: 'Tisch auswählen' })).toContainText('7');

  // Today, also when the test runs right before midnight.
  if (huber) huber.at = books.now();

  await loadTable(page, '3');
  await press(page, /^Kassieren CHF/);
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  // Others sit there too: staff know who pays.
  await expect(payment).toContainText('Familie Huber');
  // The deposit is offered but not yet deducted; that takes a press by staff.
  await expect(payment).not.toContainText('Angerechnet');
  await payment.getByRole('button', { name: 'Anrechnen' }).click();
  await expect(payment).toContainText('Angerechnet');
  if (process.env.SHOTS)
    await page.screenshot({ path: `${process.env.SHOTS}/deposit-${page.viewportSize()?.width}.png` });
  await payment.getByRole('button', { name: /Abschliessen$/ }).click();
  await expect(payment).toBeHidden();
  // The list must match in length, so this one payment, tied to the reservation by its id, covers
  // the whole bill.
  expect(bill).toMatchObject({ ticketStatus: 'PAID', payments: [{ amountCents: 2700, reference: huber?.id }] });
});
