/*
 * Plays the host's work with reservations: seating a party with a deposit, taking its payment,
 * confirming a request, giving a table to somebody who waits and entering walk-ins. Each test
 * prepares the shop's books directly, taps through the page and then reads the same books again.
 * The reservation objects are held by reference, so a status that the service sets shows up in the
 * variable of the test. The last test makes the service slow or loses its answer, to see that the
 * number of guests stays as it was sent.
 */
import { expect, type Page } from '@playwright/test';
import { reservationArrives } from '../demo/arrivals.ts';
import { nextTimeAt } from '../demo/guests/reservations.ts';
import { test, typePin } from './shop.ts';

async function signIn(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
}

/**
 * A plain string matches any part of a button's name here, whatever its case, and the first match
 * is tapped. Where a shorter name could hit a neighbour, pass an anchored pattern.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();

/**
 * The pattern is anchored at both ends, so table 7 is not mistaken for 17. The tap goes to the
 * first button in the list item that holds this number.
 */
async function tapTable(page: Page, number: string): Promise<void> {
  const name = page.locator('strong', { hasText: new RegExp(`^${number}$`) });
  await page.getByRole('listitem').filter({ has: name }).getByRole('button').first().click();
}

async function answer(page: Page, alert: string, button: string): Promise<void> {
  await page.getByRole('alertdialog', { name: alert }).getByRole('button', { name: button, exact: true }).click();
}

test('a party that paid a deposit is seated, orders, and pays the rest', async ({ page, shop }) => {
  test.slow(); // from the table to the paid bill
  const { shop: books } = shop.service;
  const [huber] = books.reservations;
  if (!huber) throw new Error('nobody has booked');
  // Thirty minutes are 1,800,000 ms. Time and deposit are set before signing in, so the page loads
  // them with the reservation.
  huber.at = books.now() + 30 * 60_000;
  huber.depositCents = 100;
  await signIn(page);
  await press(page, /^Tische/);
  await tapTable(page, '7');
  const dialog = page.getByRole('dialog', { name: 'Tisch 7 · Reserviert' });
  await expect(dialog).toContainText('Anzahlung bezahlt: CHF 1.00');
  await dialog.getByRole('button', { name: 'Gast setzen & Bon eröffnen' }).click();

  await press(page, /^Backwaren/);
  await press(page, /^Weggli CHF/);
  await press(page, 'Parken');
  // The empty cart shows that parking is done; only then is the table opened again to be paid.
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
  await press(page, /^Tische/);
  await tapTable(page, '7');
  await press(page, 'Tisch abrechnen');
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await expect(payment).toContainText('Angerechnet: CHF 1.00');
  // CHF 1.00 of deposit and these CHF 0.20 make up a bill of CHF 1.20.
  await payment.getByRole('button', { name: '+ CHF 0.20 · Bargeld' }).click();
  await payment.getByRole('button', { name: /Abschliessen$/ }).click();
  await expect(payment).toBeHidden();
  expect(huber).toMatchObject({ status: 'COMPLETED', depositAppliedCents: 100 });
  // Seating, parking and paying must all work on one order. A second one for the same reservation
  // would fail here.
  expect(books.orders.filter(({ reservationId }) => reservationId === huber.id)).toHaveLength(1);
});

test('a party with a deposit pays apart, and none of it is lost', async ({ page, shop }) => {
  test.slow();
  const { shop: books } = shop.service;
  const [huber] = books.reservations;
  if (!huber) throw new Error('nobody has booked');
  huber.at = books.now() + 30 * 60_000;
  huber.depositCents = 500;
  await signIn(page);
  await press(page, /^Tische/);
  await tapTable(page, '7');
  await press(page, 'Gast setzen & Bon eröffnen');
  for (let guest = 0; guest < 3; guest++) await press(page, /^Espresso CHF/);
  await press(page, 'Parken');
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
  huber.at = books.now();
  await press(page, /^Tische/);
  await tapTable(page, '7');
  await press(page, 'Rechnung teilen');
  const split = page.getByRole('dialog', { name: /^Rechnung teilen/ });
  await expect(split).toContainText('Anzahlung CHF 5.00: gilt nur für die ganze Rechnung.');
  if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/split-deposit.png` });
  // The deposit counts for the whole bill only, so the party pays together with several amounts in
  // one payment instead of splitting the bill.
  await split.getByRole('button', { name: 'Geteilte Zahlung' }).click();

  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await expect(payment).toContainText('Angerechnet: CHF 5.00');
  if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/pay-together.png` });
  // Each amount is tapped key by key and added before the next one begins. With the deposit this
  // comes to 5.00 + 4.00 + 4.50 = CHF 13.50, three times 4.50.
  for (const amount of ['4', '4.50']) {
    for (const key of amount) await payment.getByRole('button', { name: key, exact: true }).click();
    await payment.getByRole('button', { name: /^\+ CHF/ }).click();
  }
  await payment.getByRole('button', { name: /Abschliessen$/ }).click();
  await expect(payment).toBeHidden();
  expect(huber).toMatchObject({ status: 'COMPLETED', depositAppliedCents: 500 });
});

test('a request is confirmed, a guest who waits gets a table, and others walk in', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  const asked = reservationArrives(books, { customerName: 'Turnverein', at: nextTimeAt(books.now(), 23, 59) });
  await signIn(page);
  await expect(page.getByText(/^Neue Reservierungsanfrage: Turnverein/)).toBeVisible();
  await press(page, /^Reservierungen/);
  await expect(page.getByRole('tab', { name: 'NEU (1)' })).toHaveAttribute('aria-selected', 'true');
  await press(page, 'Bestätigen');
  await answer(page, 'Bestätigen', 'Bestätigen');
  await expect(page.getByText('Keine neuen Reservierungen.')).toBeVisible();
  expect(asked.status).toBe('CONFIRMED');

  await page.getByRole('tab', { name: 'Heute' }).click();
  await press(page, 'Tisch zuweisen');
  await page
    .getByRole('dialog', { name: 'Tisch wählen' })
    .getByRole('button', { name: /^Tisch 13/ })
    .click();
  await expect(page.getByText('Warteliste')).toBeHidden();
  // Reads the books once without trying again, which is why the waiting list has to be gone from
  // the screen first.
  expect(books.reservations.find(({ tableNumber }) => tableNumber === '13')?.status).toBe('SEATED');

  await press(page, 'Walk-in');
  await press(page, '4');
  await press(page, 'Walk-in erfassen');
  await expect(page.getByRole('alertdialog', { name: 'Walk-in' })).toContainText('Gast gesetzt – Tisch');
  expect(books.reservations.at(-1)).toMatchObject({ status: 'SEATED', guestCount: 4 });
});

test('a party of four stays one of four, whatever is typed while it is sent or nobody knows whether it was', async ({
  page,
  shop,
}) => {
  const { shop: books } = shop.service;
  await signIn(page);
  await press(page, /^Reservierungen/);
  const guests = page.getByLabel('Gäste', { exact: true });
  const key = (digit: string) => page.getByRole('button', { name: digit, exact: true }).click();
  for (const kind of ['slow', 'lost'] as const) {
    // Only the first request to this path fails, so in the lost round the second press gets
    // through. The slow round leaves 1500 ms in which the 5 can be tapped while the 4 is on its
    // way.
    books.failures = [{ kind, path: '/walk-in', ms: 1500, times: 1 }];
    await press(page, 'Walk-in');
    await key('4');
    await press(page, 'Walk-in erfassen');
    if (kind === 'lost') await answer(page, 'Fehler', 'OK');
    await key('5');
    // With a timeout of 1 ms the field has to be right at once; a 5 that shows briefly and is then
    // taken back does not pass.
    await expect(guests).toHaveValue('4', { timeout: 1 });
    if (kind === 'lost') await press(page, 'Walk-in erfassen');
    await answer(page, 'Walk-in', 'OK');
  }
  // Both rounds must end in a party of four. A 5 that slipped into the request or into its
  // repetition would show up in this list.
  expect(books.reservations.slice(-2).map(({ guestCount }) => guestCount)).toEqual([4, 4]);
});
