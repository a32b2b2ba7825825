import { expect, type Page } from '@playwright/test';
import { fail } from '../demo/requests/failures.ts';
import { test, typePin } from './shop.ts';

const signIn = async (page: Page) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
};
const cart = (page: Page) => page.getByRole('complementary', { name: 'Warenkorb' });
const product = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^${name} (ab )?CHF`) });
const scan = (page: Page, code: string) =>
  page.evaluate((digits) => {
    for (const key of [...digits, 'Enter']) document.dispatchEvent(new KeyboardEvent('keyup', { key }));
  }, code);

test('somebody new brings three products to the pay button', { tag: '@sizes' }, async ({ page }) => {
  await signIn(page);
  await expect(cart(page)).toContainText('Tippen Sie auf ein Produkt, um es hinzuzufügen');
  await product(page, 'Espresso').click();
  await product(page, 'Café Crème').click();
  await page.getByRole('button', { name: 'Backwaren' }).click();
  await product(page, 'Buttergipfel').click();
  await cart(page).getByRole('button', { name: 'Kassieren CHF 11.10' }).click();
  await expect(page.getByRole('dialog', { name: 'Kassieren' })).toContainText('11.10');
});

test('twelve lines by tap, search and scan cost what the shop works out', async ({ page, shop: { service } }) => {
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' }).click();
  await signIn(page);
  for (const name of ['Espresso', 'Schale', 'Espresso']) await product(page, name).click();
  await product(page, 'Cappuccino').click();
  await press(/^Hafermilch/);
  await press('% Rabatt');
  await press('10%');
  await press(/^Hinzufügen/);

  await press('Produkt suchen');
  await page.keyboard.type('rüebli');
  await press(/^Rüeblitorte/);
  await press('Backwaren');
  for (let piece = 0; piece < 7; piece++) await product(page, 'Weggli').click();
  await press('Käse & Feinkost');
  await product(page, 'Bergkäse').click();
  await page.keyboard.type('0,347');
  await press('In den Warenkorb');
  await press('Geschenke');
  await page.getByRole('button', { name: 'Geschenkkorb Betrag eingeben' }).click();
  await page.keyboard.type('45.5');
  await press('In den Warenkorb');

  // A bottle of a variant, an extra piece, and a beer.
  for (const code of ['2100000001026', '2100000002030', '2100000002030', '2100000004010', '2100000001033'])
    await scan(page, code);
  await scan(page, '2100000001057');
  await press('Ausweis geprüft');

  const lines = cart(page).getByRole('listitem');
  await expect(lines).toHaveCount(12);
  await expect(lines.filter({ hasText: 'Rüeblitorte' })).toContainText('Torte der Woche -10%');
  await expect(lines.filter({ hasText: 'Weggli' })).toContainText('Weggli-Sack');
  const payKey = cart(page).getByRole('button', { name: /^Kassieren CHF/ });
  const shown = (await payKey.textContent()) ?? '';
  await payKey.click();
  await press('Passend');
  await press('Bargeld - Abschliessen');
  // It refuses whatever costs something else there.
  await expect(cart(page)).toContainText('Warenkorb ist leer');
  const { items = [], totalCents = 0 } = service.shop.orders.at(-1) ?? {};
  expect([items.length, `Kassieren CHF ${(totalCents / 100).toFixed(2)}`]).toEqual([12, shown]);
});

test('a double tap that takes a line out leaves the line alone that moves up to the finger', async ({ page }) => {
  await signIn(page);
  for (const milk of ['Hafermilch', 'Vollmilch']) {
    await product(page, 'Cappuccino').click();
    await page.getByRole('button', { name: new RegExp(`^${milk}`) }).click();
    await page.getByRole('button', { name: /^Hinzufügen/ }).click();
  }
  const lines = cart(page).getByRole('listitem');
  await lines.filter({ hasText: 'Hafermilch' }).getByRole('button', { name: '− 1' }).dblclick();
  await expect(lines.filter({ hasText: 'Hafermilch' })).toHaveCount(0);
  await expect(lines).toHaveCount(1);
});

test('a payment that was long in coming covers nothing that was opened meanwhile', async ({ page, shop }) => {
  await signIn(page);
  await product(page, 'Espresso').click();
  fail(shop.service.shop, { kind: 'slow', ms: 1000, path: 'GET /pos/promotions/active' });
  const payKey = cart(page).getByRole('button', { name: /^Kassieren CHF/ });
  await payKey.click();
  await page.getByRole('button', { name: 'Produkt suchen' }).click();
  await expect(payKey).not.toHaveAttribute('aria-busy', 'true');
  await expect(page.getByRole('dialog')).toHaveCount(1);
  await page.keyboard.press('Escape');
  await payKey.click();
  await expect(page.getByRole('dialog', { name: 'Kassieren' })).toBeVisible();
});

test('a dialog that is open while the day is closed elsewhere can still be finished', async ({ page, shop }) => {
  await signIn(page);
  await page.getByRole('button', { name: 'Produkt suchen' }).click();
  Object.assign(shop.service.shop.lock, { locked: true, lockReason: 'DAY_CLOSE' });
  await expect(cart(page)).toBeHidden();
  await page.getByRole('dialog').getByRole('button', { name: 'Schliessen' }).click();
  await expect(page.getByRole('dialog')).toBeHidden();
});

test('the stored menu sells while the service is away, and a refresh says whether it worked', async ({
  page,
  shop: { service },
}) => {
  await signIn(page);
  await page.getByRole('button', { name: 'Aktualisieren' }).click();
  const done = page.getByText('Aktualisiert', { exact: true });
  await expect(done).toBeVisible();
  await expect(done).toBeHidden();
  fail(service.shop, { kind: 'unreachable' });
  await page.getByRole('button', { name: 'Aktualisieren' }).click();
  await product(page, 'Espresso').click();
  await expect(cart(page).getByRole('listitem')).toHaveCount(1);
  await expect(done).toBeHidden();
});
