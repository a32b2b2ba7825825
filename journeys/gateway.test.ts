/*
 * Puts false answers between the register and the service and checks that none of them passes for
 * success. Playwright routes stand in for the gateway: each entry of `gateways` answers the
 * requests under the service's path, all with a body that the register cannot use. A sale must
 * then be kept and sent later, exactly once, while a day's close or a refund must end in an error.
 */
import { expect, type Page, type Route } from '@playwright/test';
import { press, signIn } from './counter.ts';
import { test } from './shop.ts';

/** What something between the register and the service says in its place, with every sign of success. */
const gateways: Record<string, (route: Route) => Promise<void>> = {
  'says OK to everything': (route) => route.fulfill({ status: 200, body: 'OK' }),
  'answers with nothing': (route) => route.fulfill({ status: 200, body: '' }),
  'passes on half of each answer': async (route) => {
    // The request does reach the service here, unlike with the other two, so it may have been
    // booked although the register cannot read the answer. Status and headers stay as they were,
    // and `slice` cuts an uneven half down to a whole number.
    const response = await route.fetch();
    const text = await response.text();
    await route.fulfill({ response, body: text.slice(0, text.length / 2) });
  },
};

/**
 * Expects one espresso in the cart and nothing else, as the amount is part of the button name.
 */
async function payInCash(page: Page): Promise<void> {
  await press(page, 'Kassieren CHF 4.50');
  await press(page, 'Passend');
  await press(page, 'Bargeld - Abschliessen');
  await press(page, 'Ohne Stempel weiter');
  await press(page, 'Fertig');
}

for (const [name, answer] of Object.entries(gateways))
  test(`a gateway that ${name} costs no sale, and closes no day`, async ({ page, shop }) => {
    const { shop: books } = shop.service;
    const { length } = books.orders;
    // Installed before the page loads, so that the page's timers can be moved forward further
    // down.
    await page.clock.install();
    await page.goto('/');
    await signIn(page);
    await press(page, /^Espresso CHF/);
    // The payment types must have been asked for before the route is set, or the gateway would
    // answer that request as well.
    await expect.poll(() => books.requests.some(({ url }) => url.includes('payment-types'))).toBe(true);

    await page.route('**/service/pos/**', answer);
    await payInCash(page);
    await press(page, 'Rapporte');
    // Nobody knows what was sold.
    await expect(page.getByText('Daten konnten nicht geladen werden')).toBeVisible();
    // A zero would pass off an unreadable answer as a day without sales.
    await expect(page.getByText('CHF 0.00')).toBeHidden();
    await press(page, /^Kasse abschliessen/);
    await press(page, 'Trotzdem abschliessen');
    await press(page, 'Ohne Zählung abschliessen');
    await press(page, 'Ohne Zählung abschliessen');
    await expect(page.getByRole('alertdialog', { name: 'Fehler' })).toBeVisible();
    await press(page, 'OK');
    await expect(page.getByText('Tagesabschluss erfolgreich')).toBeHidden();
    await page.unroute('**/service/pos/**');

    // Two minutes of page time let the register's retries fall due without a real wait. The new
    // orders must then be exactly one of 450, also where the service had already booked the sale
    // behind the broken answer.
    await page.clock.runFor(120_000);
    await expect.poll(() => books.orders.slice(length).map(({ totalCents }) => totalCents)).toEqual([450]);
    // A close may have got through although its answer was spoilt. The register then has to show
    // the day as closed.
    if (books.sealedDays.length) await expect(page.getByText('Kasse abgerechnet')).toBeVisible();
  });

test('a refund that a gateway answers for the service is not paid out', async ({ page, shop }) => {
  await page.goto('/');
  await signIn(page);
  await press(page, /^Espresso CHF/);
  await payInCash(page);
  // Set after the payment, so the sale itself is real and just the refund gets the false OK. The
  // key must be spelled as in `gateways`, because the cast hides a missing entry from the type
  // check.
  await page.route('**/service/pos/orders/*/refund', gateways['says OK to everything'] as never);
  await press(page, /^Bons/);
  await page.getByRole('tab', { name: 'Abgeschlossen' }).click();
  await press(page, 'Retoure');
  const dialog = page.getByRole('dialog', { name: /^Beleg zurücknehmen/ });
  await dialog.getByLabel('Grund').fill('Kalt');
  await dialog.getByRole('button', { name: 'Bargeld' }).click();
  await dialog.getByRole('button', { name: 'Retoure buchen' }).click();
  await expect(page.getByRole('alertdialog', { name: 'Fehler' })).toBeVisible();
  expect(shop.service.shop.orders.at(-1)?.refundedCents).toBe(0);
});
