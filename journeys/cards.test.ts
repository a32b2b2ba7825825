/*
 * Pays by card at the register, against terminals whose guests the tests control. A charge that is
 * already waiting is answered with decide, while guests pushed in advance are there for the
 * charges that follow. Beyond the plain and the split payment, the tests lock the register or
 * reload the page in the middle of a charge or a booking. They then compare the shop's orders, and
 * in one case the terminal's own book, to see that one sale gave one charge and one order.
 */
import { expect, type Page } from '@playwright/test';
import { NEXI_ADDRESS } from '../demo/terminals/nexiSockets.ts';
import { expectSold } from './counter.ts';
import { test, typePin } from './shop.ts';

// Hands the terminal's address to the shop fixture, so the tests here don't go through the
// settings first.
test.use({ stored: { nexi_terminal_ip: NEXI_ADDRESS } });

async function signIn(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
}

/** Sells an espresso, and the guest wants to pay by card. */
async function payByCard(page: Page): Promise<void> {
  await page.getByRole('button', { name: /^Espresso CHF/ }).click();
  await page.getByRole('button', { name: /^Kassieren CHF/ }).click();
  // Without exact, the name would match as a case-insensitive part of a longer one, and could hit
  // a button such as 'Kundenkarte' as well.
  await page.getByRole('button', { name: 'Karte', exact: true }).click();
}

test('a guest pays by card, and gets the terminal’s receipt', { tag: '@sizes' }, async ({ page, shop }) => {
  const { printer, shop: books } = shop.service;
  await signIn(page);
  await payByCard(page);
  // The prompt shows that the charge has been started; the reader is told to decide after that.
  await expect(page.getByText('Karte bitte · CHF 4.50').first()).toBeVisible();
  if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/card-${page.viewportSize()?.width}.png` });
  books.terminals.nexi.reader.decide({ card: 'visa' });
  await expectSold(page);
  // All sheets are joined into one text, so it doesn't matter on which of them the terminal's
  // total is printed.
  await expect
    .poll(() => printer.sheets.map(({ lines }) => lines.join('\n')).join('\n'))
    .toContain('Total-EFT CHF: 4.50');
  expect(books.orders.at(-1)?.payments).toMatchObject([{ amountCents: 450, cardBrand: 'visa', cardLast4: '1111' }]);
});

test('two cards and cash pay one bill', async ({ page, shop }) => {
  const { terminals, orders } = shop.service.shop;
  // The queue is used in order: the first card charge gets visa, the second twint, as the payments
  // checked at the end show.
  terminals.nexi.reader.guests.push({ card: 'visa' }, { card: 'twint' });
  await signIn(page);
  await page.getByRole('button', { name: /^Espresso CHF/ }).click();
  await page.getByRole('button', { name: /^Kassieren CHF/ }).click();
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
  await page.getByRole('switch', { name: 'Geteilte Zahlung' }).click();
  await press('Karte');
  // The digit is the amount in francs. Of CHF 4.50, the first card takes 2.00 and leaves 2.50, and
  // the second takes 1.00 and leaves 1.50.
  await press('2');
  await press(/Karte · CHF 2\.00/);
  await expect(page.getByRole('status', { name: 'Restbetrag' })).toHaveText('CHF 2.50');
  await press('1');
  await press(/Karte · CHF 1\.00/);
  await expect(page.getByRole('status', { name: 'Restbetrag' })).toHaveText('CHF 1.50');
  // No digit is pressed this time, so cash takes the whole rest of CHF 1.50.
  await press('Bargeld');
  await press(/CHF 1\.50 · Bargeld/);
  await press(/Abschliessen/);
  await expectSold(page);
  // The parts must stand in the order in which they were paid and add up to 450 cents. Cash has no
  // card brand, hence the null.
  expect(orders.at(-1)?.payments.map(({ amountCents, cardBrand }) => [amountCents, cardBrand])).toEqual([
    [200, 'visa'],
    [100, 'twint'],
    [150, null],
  ]);
});

test('what follows a sale waits while the register is locked', async ({ page, shop }) => {
  const { terminals, orders } = shop.service.shop;
  // The shop may already hold orders, so the test counts from here instead of expecting a fixed
  // number.
  const before = orders.length;
  await signIn(page);
  await payByCard(page);
  await expect(page.getByText('Karte bitte · CHF 4.50').first()).toBeVisible();
  await page.keyboard.press('Escape');
  // Closes the payment while the charge is still open at the terminal, which makes it possible to
  // lock the register.
  await page.getByRole('button', { name: 'Trotzdem schliessen' }).click();
  await page.getByRole('button', { name: 'Benutzer wechseln' }).click();
  await expect(page.getByRole('heading', { name: 'Kasse ist gesperrt' })).toBeVisible();
  // The guest's card is decided only now, behind the lock, and the sale still has to be booked.
  terminals.nexi.reader.decide({ card: 'visa' });
  await expect.poll(() => orders.length).toBe(before + 1);
  // toBeHidden passes at once when nothing is there. It therefore comes after the order has been
  // booked, when the message would have had a reason to appear.
  await expect(page.getByText('Kasse war gesperrt')).toBeHidden();
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await page.getByRole('alertdialog', { name: 'Kasse war gesperrt' }).getByRole('button', { name: 'OK' }).click();
  await page.getByRole('button', { name: 'Ohne Stempel weiter' }).click();
});

test('a page that ends after the charge charges nobody twice', async ({ page, shop }) => {
  const { terminals, orders } = shop.service.shop;
  const { nexi } = terminals;
  await signIn(page);
  // The trouble must be set before the payment starts, so that the page can be reloaded after the
  // terminal has booked the charge but before the sale is finished.
  nexi.troubles.add('slow');
  nexi.reader.guests.push({ card: 'visa' });
  await payByCard(page);
  // An entry in the terminal's book means that the guest has been charged; from here on a second
  // charge would be wrong.
  await expect.poll(() => nexi.reader.book.length).toBe(1);
  await page.reload();

  await expect(
    page.getByText('Eine Kartenzahlung über CHF 4.50 am Nexi-Terminal ist noch nicht geklärt'),
  ).toBeVisible();
  await page.getByRole('alertdialog', { name: 'Nexi' }).getByRole('button', { name: 'OK' }).click();
  nexi.troubles.clear();
  // No further guest is queued. This payment has to find the earlier charge and offer it, instead
  // of starting a new one.
  await payByCard(page);
  const question = page.getByRole('alertdialog', { name: 'Zahlung bestätigen' });
  await expect(question).toContainText('CHF 4.50 · visa ···1111');
  if (process.env.SHOTS) await page.screenshot({ path: `${process.env.SHOTS}/found.png` });
  // The goods were typed in anew: only the cashier knows that they are the same.
  await expect(question).toContainText('CHF 4.50 aus einem früheren Verkauf');
  await question.getByRole('button', { name: 'Ja, für diesen Verkauf' }).click();
  await expectSold(page);
  // One payment on the order and one entry in the terminal's book: the charge made before the
  // reload paid for this sale.
  expect([orders.at(-1)?.payments.length, nexi.reader.book.length]).toEqual([1, 1]);
});

test('a page that ends while a charged sale is booked books it once', async ({ page, shop }) => {
  const { terminals, orders, failures } = shop.service.shop;
  await signIn(page);
  const before = orders.length;
  // Holds back the first booking by three seconds, so that the reload falls into it. With times
  // set to 1, a booking sent after the reload is not delayed.
  failures.push({ kind: 'slow', ms: 3000, path: 'POST /pos/orders', times: 1 });
  terminals.nexi.reader.guests.push({ card: 'twint' });
  await payByCard(page);
  // The request is already listed while its answer is still held back, which marks the moment to
  // reload.
  await expect.poll(() => shop.service.shop.requests.some(({ url }) => url === '/pos/orders')).toBe(true);
  await page.reload();
  await expect.poll(() => orders.length, { timeout: 20_000 }).toBe(before + 1);
  expect(orders.at(-1)?.payments).toMatchObject([{ cardBrand: 'twint' }]);
});

test.describe('a device with the makers’ modules', () => {
  test.use({ withMakersModules: true });

  test('one sale on each other terminal', async ({ page, shop }) => {
    const { terminals, cardProviders, orders } = shop.service.shop;
    // The providers are set up in the shop before the page is opened, so the payment can offer a
    // button for each of them.
    Object.assign(cardProviders, {
      worldline: { terminalIp: '127.0.0.1', terminalPort: 7784 },
      postfinance: { terminalIdentifier: 'PF' },
      sumUp: { affiliateKey: 'a', accessToken: 'b' },
    });
    terminals.worldline.reader.guests.push({ card: 'mastercard', tipCents: 50 });
    terminals.postfinance.guests.push({ card: 'postfinance' });
    terminals.sumUp.reader.guests.push({ card: 'visa' });

    await signIn(page);
    for (const name of ['Worldline', 'PostFinance', 'SumUp']) {
      await payByCard(page);
      await page.getByRole('button', { name, exact: true }).click();
      // Both steps clear the finished sale away; the next round needs the register ready for a new
      // espresso.
      await page.getByRole('button', { name: 'Ohne Stempel weiter' }).click();
      await page.getByRole('button', { name: 'Fertig' }).click();
    }
    // The last three orders are in the order of the loop. A guest pushed without a tip is booked
    // with 0, not with a missing value.
    expect(orders.slice(-3).map(({ payments: [payment] }) => [payment?.terminalProvider, payment?.tipCents])).toEqual([
      ['worldline_tim', 50],
      ['postfinance', 0],
      ['sumup', 0],
    ]);
  });
});
