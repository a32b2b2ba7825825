import { expect, type Page } from '@playwright/test';
import { lineOf, priceLine, totalOrder } from '../demo/goods/prices.ts';
import { fail } from '../demo/requests/failures.ts';
import { test } from './shop.ts';

const signIn = async (page: Page) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  for (const digit of '1111') await page.getByRole('button', { name: digit, exact: true }).click();
};
const cart = (page: Page) => page.getByRole('complementary', { name: 'Warenkorb' });
const product = (page: Page, name: string) => page.getByRole('button', { name: new RegExp(`^${name} (ab )?CHF`) });
const scan = (page: Page, code: string) =>
  page.evaluate((digits) => {
    for (const key of [...digits, 'Enter']) document.dispatchEvent(new KeyboardEvent('keyup', { key }));
  }, code);

test('somebody new brings three products to the pay button', async ({ page }) => {
  await signIn(page);
  await expect(cart(page)).toContainText('Tippen Sie auf ein Produkt, um es hinzuzufügen');
  await product(page, 'Espresso').click();
  await product(page, 'Café Crème').click();
  await page.getByRole('button', { name: 'Backwaren' }).click();
  await product(page, 'Buttergipfel').click();
  await cart(page).getByRole('button', { name: 'Kassieren CHF 11.10' }).click();
  await expect(page.getByRole('alertdialog', { name: 'Kassieren' })).toBeVisible();
});

test('taps and scans make a cart that costs what the shop works out', async ({ page, shop: { service } }) => {
  const { shop } = service;
  await signIn(page);
  for (const name of ['Espresso', 'Schale', 'Espresso']) await product(page, name).click();
  for (const code of ['2100000001019', '2100000001033', '2100000002030', '2100000004010', '2100000002030'])
    await scan(page, code);
  await scan(page, '2100000001057');
  await page
    .getByRole('alertdialog', { name: 'Altersprüfung' })
    .getByRole('button', { name: 'Ausweis geprüft' })
    .click();

  const lines = cart(page).getByRole('listitem');
  await expect(lines).toHaveCount(7);
  await lines.nth(1).getByRole('button', { name: '+ 1' }).click();
  await lines.first().getByRole('button', { name: '− 1' }).click();
  await lines.last().getByRole('button', { name: '− 1' }).click();
  await expect(lines).toHaveCount(6);

  const bought = { espresso: 1, schale: 2, mineralwasser: 1, apfelschorle: 1, ruchbrot: 2, 'honig-aus-der-region': 1 };
  const items = Object.entries(bought).map(([id, quantity]) =>
    priceLine(shop, lineOf(shop, id, quantity), { fulfillmentType: 'DINE_IN' }),
  );
  const { totalCents } = totalOrder(shop, { items, discountCents: 0 });
  await expect(
    cart(page).getByRole('button', { name: `Kassieren CHF ${(totalCents / 100).toFixed(2)}` }),
  ).toBeVisible();
});

test('the stored menu sells while the service is away, and a refresh says whether it worked', async ({
  page,
  shop: { service },
}) => {
  await signIn(page);
  await page.getByRole('button', { name: 'Aktualisieren' }).click();
  const done = page.getByText('Aktualisiert', { exact: true });
  await done.click();
  fail(service.shop, { kind: 'unreachable' });
  await page.getByRole('button', { name: 'Aktualisieren' }).click();
  await product(page, 'Espresso').click();
  await expect(cart(page).getByRole('listitem')).toHaveCount(1);
  await expect(done).toBeHidden();
});
