import { expect, type Page } from '@playwright/test';
import { saveTicket } from '../demo/sales/tickets.ts';
import { sampleSale } from '../demo/sampleSale.ts';
import { expectSold } from './counter.ts';
import { test, typeByHand, typePin } from './shop.ts';

const dialogOf = (page: Page) => page.getByRole('dialog', { name: 'Kassieren' });

/** Signs in and sells three coffees for CHF 14.50. */
async function sell(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  for (const name of ['Espresso', 'Café Crème', 'Schale'])
    await page.getByRole('button', { name: new RegExp(`^${name} CHF`) }).click();
}

const payKey = (page: Page) => page.getByRole('button', { name: /^Kassieren CHF/ });

test('50 francs in cash, with the change to be read', { tag: '@sizes' }, async ({ page, shop }) => {
  const { orders } = shop.service.shop;
  await sell(page);
  await payKey(page).click();
  const dialog = dialogOf(page);
  await expect(dialog.getByRole('status', { name: 'Zu bezahlen' })).toHaveText('CHF 14.50');
  const complete = dialog.getByRole('button', { name: 'Bargeld - Abschliessen' });
  await expect(complete).toBeDisabled();
  await dialog.getByRole('button', { name: '50', exact: true }).click();
  await expect(dialog.getByText('CHF 35.50')).toBeVisible();
  await complete.dblclick();
  await expect(dialog).toBeHidden();
  await expectSold(page);
  expect(orders.filter(({ payments: [payment] }) => payment?.givenCents === 5000)).toHaveLength(1);
});

test('a guest pays in three parts with a tip: a double tap takes no part twice, a closed dialog forgets none', async ({
  page,
  shop,
}) => {
  await sell(page);
  await page.getByRole('button', { name: 'Aktionen' }).click();
  await page.getByRole('button', { name: 'Trinkgeld' }).click();
  await page.getByRole('button', { name: '10%' }).click();
  await page.getByRole('button', { name: 'Speichern' }).click();

  await payKey(page).click();
  const dialog = dialogOf(page);
  await expect(dialog.getByText('Trinkgeld: CHF 1.45')).toBeVisible();
  await dialog.getByRole('button', { name: 'Trinkgeld' }).click();
  await page.keyboard.type('2');
  await page.getByRole('button', { name: 'Speichern' }).click();
  await dialog.getByRole('switch', { name: 'Geteilte Zahlung' }).click();
  const howTo = dialog.getByText('Betrag rechts eintippen');
  await expect(howTo).toBeInViewport({ ratio: 1 });
  await dialog.getByRole('button', { name: '5', exact: true }).click();
  await dialog.getByRole('button', { name: '+ CHF 5.00 · Bargeld' }).dblclick();
  await expect(dialog.getByRole('status', { name: 'Restbetrag' })).toHaveText('CHF 11.50');
  await page.keyboard.press('Escape');
  await page.getByRole('button', { name: 'Trotzdem schliessen' }).click();
  await expect(payKey(page)).toHaveText('Kassieren CHF 11.50');
  await payKey(page).click();

  await expect(dialog.getByRole('status', { name: 'Restbetrag' })).toHaveText('CHF 11.50');
  await dialog.getByRole('button', { name: 'Karte extern' }).click();
  await expect(howTo).not.toBeInViewport(); // there is no room for all of it
  await dialog.getByRole('button', { name: '4', exact: true }).click();
  await dialog.getByRole('button', { name: 'Ja' }).dblclick();
  await dialog.getByRole('button', { name: 'Bargeld', exact: true }).click();
  for (const part of [/^Bargeld.*5\.00$/, /^Karte extern.*4\.00$/])
    await expect(dialog.getByRole('listitem').filter({ hasText: part })).toBeInViewport({ ratio: 1 });
  await dialog.getByRole('button', { name: '1', exact: true }).click();
  await dialog.getByRole('button', { name: '0', exact: true }).click();
  await dialog.getByRole('button', { name: '0', exact: true }).click();
  await dialog.getByRole('button', { name: '+ CHF 7.50 · Bargeld' }).dblclick();
  await expect(dialog.getByText('CHF 92.50')).toBeVisible();
  await dialog.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await expect(dialog).toBeHidden();
  await expect(page.getByRole('complementary', { name: 'Stempel geben?' }).getByText('CHF 92.50')).toBeVisible();
  const payments = shop.service.shop.orders
    .at(-1)
    ?.payments.map(({ amountCents, tipCents }) => [amountCents, tipCents]);
  expect(payments).toEqual([
    [300, 200],
    [400, 0],
    [750, 0],
  ]);
});

test('money that a restart interrupted is in sight until it pays for something', async ({ page }) => {
  await sell(page);
  await payKey(page).click();
  const dialog = dialogOf(page);
  await dialog.getByRole('switch', { name: 'Geteilte Zahlung' }).click();
  await dialog.getByRole('button', { name: 'Online-Anzahlung' }).click();
  await expect(dialog.getByText('Wird beim Kassieren des Bons angerechnet.')).toBeVisible();
  await expect(dialog.getByRole('button', { name: /^\+ CHF/ })).toBeHidden();
  await dialog.getByRole('button', { name: 'Bargeld', exact: true }).click();
  await dialog.getByRole('button', { name: '5', exact: true }).click();
  await dialog.getByRole('button', { name: '+ CHF 5.00 · Bargeld' }).click();
  await expect(dialog.getByRole('status', { name: 'Restbetrag' })).toHaveText('CHF 9.50');

  await page.reload();
  await page.getByRole('button', { name: 'In den Verkauf übernehmen' }).click();
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
  await expect(page.getByText('Summe erfasst: CHF 5.00')).toBeVisible();
  await page.getByRole('button', { name: /^Schale CHF/ }).click();
  await expect(page.getByText('Summe erfasst: CHF 5.00')).toBeVisible();
  await payKey(page).click();
  await expect(dialog.getByRole('status', { name: 'Restbetrag' })).toHaveText('CHF 0.20');
});

test('without the service the sale goes on, and reaches the books later', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  const { length } = books.orders;
  await page.clock.install();
  await sell(page);
  await expect.poll(() => books.requests.some(({ url }) => url.includes('payment-types'))).toBe(true);
  await payKey(page).click();
  books.failures = [{ kind: 'unreachable' }];
  const dialog = dialogOf(page);
  await dialog.getByRole('button', { name: 'Passend' }).click();
  await dialog.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await expect(dialog).toBeHidden();
  await expectSold(page);
  expect(books.orders).toHaveLength(length);

  books.failures = [];
  await page.clock.runFor(60_000);
  await expect.poll(() => books.orders.length).toBe(length + 1);
});

test('a ticket that another device changed meanwhile is not paid before it is loaded again', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' }).click();
  const loadTable = async () => {
    await press('Tisch auswählen');
    await press(/^3 /);
    await press('Bestehenden Bon laden');
  };
  await page.goto('/');
  await press('Sandra Keller');
  await typePin(page, '1111');
  await loadTable();
  await expect(payKey(page)).toHaveText('Kassieren CHF 27.00');

  const ticket = books.orders.find(({ tableNumber }) => tableNumber === '3');
  const [staff] = books.staff;
  if (!ticket || !staff) throw new Error('Nobody sits at table 3.');
  const { items } = sampleSale(books, { schale: 2, buttergipfel: 2, orangensaft: 2, espresso: 1 });
  saveTicket(books, { staff, device: 'other', replay: true }, { orderId: ticket.id, tableNumber: '3', items });

  await payKey(page).click();
  await expect(page.getByRole('alertdialog', { name: 'Bon auf anderem Gerät geändert' })).toBeVisible();
  await press('OK');
  await press('Aktionen');
  await press('LÖSCHEN');
  await press('Leeren');
  await loadTable();
  await payKey(page).click();
  await expect(dialogOf(page).getByRole('status', { name: 'Zu bezahlen' })).toHaveText('CHF 31.50');
});

test('after a reload in the middle of a cash sale staff read that it is booked', async ({ page, shop }) => {
  const { shop: demo } = shop.service;
  await sell(page);
  await payKey(page).click();
  demo.failures = [{ kind: 'slow', ms: 2000, path: 'POST /pos/orders', times: 1 }];
  await dialogOf(page).getByRole('button', { name: 'Passend' }).click();
  await dialogOf(page).getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await expect
    .poll(() => demo.requests.some(({ method, url }) => `${method} ${url}` === 'POST /pos/orders'))
    .toBe(true);
  await page.reload();
  const told = page.getByRole('alertdialog', { name: 'Beim Neustart unterbrochen' });
  await expect(told).toContainText(/CHF 14\.50: gebucht/, { timeout: 10_000 });
  expect(demo.orders.filter(({ totalCents }) => totalCents === 1450)).toHaveLength(1);
});

test('a card with CHF 30.00 pays its part of 45.50, and cash the rest', async ({ page, shop }) => {
  const { orders, cardAccounts } = shop.service.shop;
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' }).click();
  await page.goto('/');
  await press('Sandra Keller');
  await typePin(page, '1111');
  await press('Torten & Kuchen');
  for (const name of [...Array(5).fill('Apfelwähe'), ...Array(3).fill('Cremeschnitte')])
    await press(new RegExp(`^${name} CHF`));
  await payKey(page).click();
  await press('Kundenkarte');
  await expect(page.getByRole('dialog', { name: /Kundenkarte/ }).getByRole('textbox')).toBeFocused();
  await typeByHand(page, cardAccounts[0]?.cardUid ?? '');
  await press('Bestätigen');
  await expect(page.getByText('Rest CHF 15.50 mit einer anderen Zahlart')).toBeVisible();
  await page.getByRole('button', { name: 'CHF 30.00 abbuchen' }).dblclick();
  await press('Bargeld');
  await press('+ CHF 15.50 · Bargeld');
  await press('Bargeld - Abschliessen');
  await expectSold(page);
  const payments = orders.at(-1)?.payments.map(({ paymentType, amountCents }) => [paymentType.name, amountCents]);
  expect(payments).toEqual([
    ['Kundenkarte', 3000],
    ['Bargeld', 1550],
  ]);
});
