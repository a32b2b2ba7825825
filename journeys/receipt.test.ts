/*
 * Sells coffee for cash and follows the money to the receipt, the drawer and the books. checkout
 * rings up the sale and returns the payment dialog; printReceipt takes over after the payment and
 * ends with the receipt options closed, so that another sale can follow. One test pays twice, the
 * second time with the service unreachable, and expects the held-back order later; the other
 * reloads the page in the middle of a split payment.
 */
import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

/** Somebody signs in, sells three coffees for CHF 14.50 and goes to the payment. */
async function checkout(page: Page) {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  // The ^ keeps out other buttons that contain the name, such as "Allergen-Info — Espresso".
  for (const name of ['Espresso', 'Café Crème', 'Schale'])
    await page.getByRole('button', { name: new RegExp(`^${name} CHF`) }).click();
  await page.getByRole('button', { name: 'Kassieren CHF 14.50' }).click();
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await expect(payment.getByRole('button', { name: 'Passend' })).toBeVisible();
  // A locator is resolved at each use, so callers can go on using it for a later payment or after
  // a reload.
  return payment;
}

async function printReceipt(page: Page): Promise<void> {
  const stamp = page.getByRole('complementary', { name: 'Stempel geben?' });
  await expect(stamp).toContainText('Rückgeld CHF 35.50');
  await stamp.getByRole('button', { name: 'Ohne Stempel weiter' }).click();
  const options = page.getByRole('complementary', { name: 'Kassenbon' });
  await expect(options).toContainText('Rückgeld CHF 35.50');
  await options.getByRole('button', { name: 'Drucken' }).click();
  const done = page.getByRole('button', { name: 'Fertig' });
  // "Fertig" has to stay exactly where it is while the QR and e-mail views come and go, so its
  // place is remembered first.
  const place = await done.boundingBox();
  for (const name of ['QR-Kassenbon', 'Per E-Mail senden']) {
    await page.getByRole('button', { name }).click();
    expect(await done.boundingBox()).toEqual(place);
    await page.getByRole('button', { name: 'Zurück' }).click();
  }
  await done.click();
  await expect(options).toBeHidden();
}

test.describe('with French receipts', () => {
  // Affects the paper alone: the test expects "TVA incl." there while it goes on pressing German
  // buttons.
  test.use({ stored: { pos_receipt_language: 'fr' } });

  test('the drawer opens, and the guest gets a receipt, also while the service is away', async ({ page, shop }) => {
    const { printer, shop: books } = shop.service;
    // Installed before the page loads, so that the page's timers are under the test's control when
    // time is moved on at the end.
    await page.clock.install();
    const payment = await checkout(page);
    // Taken before either payment; the first sale should add one order and the delayed one
    // another.
    const { length } = books.orders;
    for (const isAway of [false, true]) {
      if (isAway) {
        for (const name of ['Espresso', 'Café Crème', 'Schale'])
          await page.getByRole('button', { name: new RegExp(`^${name} CHF`) }).click();
        await page.getByRole('button', { name: 'Kassieren CHF 14.50' }).click();
        // Set once the cart is full and the payment is open, so the outage begins with paying.
        books.failures = [{ kind: 'unreachable' }];
      }
      await payment.getByRole('button', { name: '50', exact: true }).click();
      await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
      await printReceipt(page);
      // Sheets and drawer pulses add up over both rounds, hence 1 and then 2.
      await expect.poll(() => printer.sheets.length).toBe(isAway ? 2 : 1);
      expect(printer.drawerPulses).toBe(isAway ? 2 : 1);
      const paper = printer.sheets.at(-1)?.lines.join('\n');
      // The s flag lets .* run across lines, so the order of the parts is checked too. Tax
      // contained in 14.50 is 14.50 × 8.1 / 108.1 = 1.09, and 50.00 − 14.50 leaves 35.50.
      expect(paper).toMatch(/TOTAL +CHF 14\.50\n.*TVA incl\. 8\.1%: +CHF 1\.09\n.*CHF 35\.50\n.*Sandra Keller/s);
    }
    expect(books.orders).toHaveLength(length + 1);
    books.failures = [];
    // A minute passes at once for the page, enough for it to deliver the waiting order.
    await page.clock.runFor(60_000);
    await expect.poll(() => books.orders.length).toBe(length + 2);
  });
});

test('money of a sale that was cut short is asked for, and belongs to the next one', async ({ page, shop }) => {
  const payment = await checkout(page);
  await payment.getByRole('switch', { name: 'Geteilte Zahlung' }).click();
  await payment.getByRole('button', { name: '5', exact: true }).click();
  await payment.getByRole('button', { name: '+ CHF 5.00 · Bargeld' }).click();
  await expect(payment.getByRole('status', { name: 'Restbetrag' })).toHaveText('CHF 9.50');

  await page.reload();
  const question = page.getByRole('alertdialog', { name: '⚠️ Offene Teilzahlung' });
  await expect(question).toContainText('Summe erfasst: CHF 5.00');
  await question.getByRole('button', { name: 'In den Verkauf übernehmen' }).click();
  await page.getByRole('button', { name: /^Schale CHF/ }).click();
  // Schale costs 5.20 and 5.00 are already paid, so 0.20 is left.
  await page.getByRole('button', { name: 'Kassieren CHF 0.20' }).click();
  await payment.getByRole('button', { name: '+ CHF 0.20 · Bargeld' }).click();
  await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await expect(payment).toBeHidden();
  expect(shop.service.shop.orders.at(-1)?.payments.map(({ amountCents }) => amountCents)).toEqual([500, 20]);
  // An array has to match in length too: exactly one event, of the 500 cents taken before the
  // reload.
  expect(shop.service.shop.terminalEvents).toMatchObject([{ type: 'COLLECTED_PAYMENT_INTERRUPTED', amountCents: 500 }]);
});
