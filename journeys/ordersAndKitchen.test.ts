import { expect } from '@playwright/test';
import { orderArrives } from '../demo/arrivals.ts';
import { addsToTable, opensTable } from '../demo/staff/handheld.ts';
import { press, signIn } from './counter.ts';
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

test('a second round stands under "Neu" on the kitchen display until it is started', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  const ticket = opensTable(books, [
    ['tagessuppe', 1, 1],
    ['aelplermagronen', 2, 2],
  ]);
  await page.goto('/');
  await signIn(page);
  await press(page, 'Küche');
  const cardIn = (column: string) =>
    page
      .locator('section', { has: page.getByRole('heading', { name: column }) })
      .getByRole('article')
      .filter({ hasText: ticket?.ticketNumber ?? '?' });
  const start = cardIn('Neu').getByRole('button', { name: /^Start/ });
  await expect(cardIn('Neu')).toContainText('2. Gang');
  await start.click();
  await expect(cardIn('Zubereitung')).toBeVisible();
  addsToTable(books, [['kaesewaehe', 1, 2]]);
  await expect(cardIn('Neu')).toContainText(/Neu.*Käsewähe.*Tagessuppe/s);
  await start.click();
  await expect(cardIn('Zubereitung')).toContainText('Käsewähe');
  expect(ticket?.status).toBe('PREPARING');
});

test('an order from outside that is paid at one of two registers prints one receipt', async ({
  page,
  secondPage,
  shop,
}) => {
  const { shop: books, printer } = shop.service;
  await page.goto('/');
  for (const at of [page, secondPage]) await signIn(at);
  const order = orderArrives(books, { source: 'KIOSK', paymentMethod: 'at_store' }, { tagessuppe: 2 });
  await press(page, /^Bestellungen/);
  await press(page, `Details ${order.orderNumber}`);
  await press(page, /laden — CHF/);
  await press(page, 'Kassieren CHF 15.00');
  await press(page, 'Passend');
  await press(page, 'Bargeld - Abschliessen');
  await press(page, 'Ohne Stempel weiter');
  const options = page.getByRole('complementary', { name: 'Kassenbon' });
  await options.getByRole('button', { name: 'Drucken' }).click();
  await expect.poll(() => printer.sheets.length).toBe(1);
  await options.getByRole('button', { name: 'Fertig' }).click();
  // Both registers have heard of the payment by now.
  expect([order.payments.length, printer.sheets.length]).toEqual([1, 1]);
});
