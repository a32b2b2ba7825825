import { expect, type Page } from '@playwright/test';
import { priceLine, totalOrder } from '../demo/goods/prices.ts';
import type { SentLine } from '../demo/sales/orderRecord.ts';
import { test, typePin } from './shop.ts';

test.beforeEach(async ({ page }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await expect(page.getByRole('button', { name: 'PAUSE' })).toBeVisible();
});

const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();

async function pick(page: Page, category: RegExp, product: RegExp): Promise<void> {
  await press(page, category);
  await press(page, product);
}

test('what is typed and chosen for a line makes the price that the shop expects', async ({
  page,
  shop: {
    service: { shop },
  },
}) => {
  await pick(page, /^Heissgetränke/, /^Tee /);
  await press(page, /^Kännchen/);
  await expect(page.getByText('Pflichtauswahl fehlt: Teesorte')).toBeVisible();
  await press(page, /^Grüntee/);
  await page.getByRole('dialog').getByRole('button', { name: '+ 1' }).click();
  await press(page, 'Hinzufügen — CHF 13.60');

  await press(page, /^Latte Macchiato/);
  await press(page, /^Hafermilch/);
  await press(page, '% Rabatt');
  await press(page, '10%');
  await press(page, 'Hinzufügen — CHF 6.05 (CHF 6.70)');

  // The cheaper side dish is included.
  await pick(page, /^Warme Küche/, /^Älplermagronen/);
  await press(page, /^Rösti/);
  await press(page, /^Apfelmus/);
  await press(page, 'Preis ändern');
  await page.getByLabel('Neuer Stückpreis (CHF)').fill('20');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: '+ 1' }).click();
  await press(page, 'Hinzufügen — CHF 40.00 (CHF 43.00)');

  await pick(page, /^Käse & Feinkost/, /^Bergkäse/);
  await page.getByLabel('Menge (kg)').fill('0,347');
  await press(page, 'In den Warenkorb');

  await pick(page, /^Geschenke/, /^Geschenkkorb/);
  await press(page, 'In den Warenkorb');
  await expect(page.getByText('Bitte einen Betrag eingeben.')).toBeVisible();
  await page.keyboard.type('45,5');
  await page.keyboard.press('Enter');
  await page.keyboard.type('Mit Karte');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog')).toBeHidden();

  const sold: SentLine[] = [
    { productId: 'tee', variantId: 'tee-kaennchen', unitBasePriceCents: 680 },
    {
      productId: 'latte-macchiato',
      unitBasePriceCents: 670,
      optionsText: 'Hafermilch (+CHF 0.50)',
      itemDiscount: { type: 'PERCENTAGE', value: 10 },
    },
    {
      productId: 'aelplermagronen',
      unitBasePriceCents: 2150,
      optionsText: 'Apfelmus, Rösti (+CHF 3.00)',
      itemDiscount: { type: 'FIXED', value: 300 },
    },
    { productId: 'bergkaese', measuredQty: 0.347, unitBasePriceCents: 3200 },
    { productId: 'geschenkkorb', unitBasePriceCents: 4550 },
  ];
  await expect.poll(() => shop.cartPreview?.items.length).toBe(sold.length);
  // The shop refuses a line whose price it finds wrong.
  const items = (shop.cartPreview?.items ?? []).map(({ quantity, priceCents }, index) =>
    priceLine(shop, { ...sold[index], quantity, lineSubtotalCents: priceCents }, { fulfillmentType: 'DINE_IN' }),
  );
  const { totalCents } = totalOrder(shop, { items, discountCents: 0 });
  await expect(page.getByRole('button', { name: `Kassieren CHF ${(totalCents / 100).toFixed(2)}` })).toBeVisible();
});

test('the details of a service are asked for, stand in the note and can be changed there', async ({ page }) => {
  await pick(page, /^Torten & Kuchen/, /^Geburtstagstorte/);
  await page.keyboard.type('85');
  await press(page, 'In den Warenkorb');
  await page.getByLabel('Abholung').fill('Samstag');
  await page.getByLabel('Personen').fill('12');
  await press(page, 'Hinzufügen — CHF 85.00');
  await expect(page.getByRole('alertdialog')).toContainText('Pflichtfeld fehlt: Füllung');
  await press(page, 'OK');
  await press(page, 'Himbeer');
  await press(page, 'Hinzufügen — CHF 85.00');

  await press(page, /Abholung: Samstag · Personen: 12 · Füllung: Himbeer/);
  await page.getByLabel('Personen').fill('14');
  await page.getByLabel('Notiz').fill('Ohne Nüsse');
  await press(page, /^Speichern/);
  await expect(page.getByText('Abholung: Samstag · Personen: 14 · Füllung: Himbeer · Ohne Nüsse')).toBeVisible();
});

test('the cart joins the open ticket of a table', async ({ page }) => {
  await press(page, /^Espresso/);
  await press(page, 'Tisch auswählen');
  await press(page, /^3 /);
  await press(page, 'Bestehenden Bon laden');
  await expect(page.getByRole('button', { name: 'Tisch 3', exact: true })).toBeVisible();
  await expect(page.getByRole('complementary', { name: 'Warenkorb' }).getByRole('listitem')).not.toHaveCount(1);
});

test('whoever has no PIN is offered one once before the register locks', async ({
  page,
  shop: {
    service: { shop },
  },
}) => {
  const sandra = shop.staff.find(({ id }) => id === 'sandra');
  delete sandra?.pin;
  await press(page, 'PAUSE');
  await press(page, /^Kasse sperren/);
  await press(page, 'Kasse sperren / Mitarbeiterwechsel');
  await page.getByLabel('PIN (4 Ziffern)').fill('12x34');
  await page.getByLabel('PIN wiederholen').fill('1243');
  await press(page, 'PIN festlegen');
  await expect(page.getByText('Die PINs stimmen nicht überein.')).toBeVisible();
  await page.getByLabel('PIN wiederholen').fill('1234');
  await press(page, 'PIN festlegen');
  await expect(page.getByRole('dialog', { name: 'Kasse ist gesperrt' })).toBeVisible();
  expect(sandra?.pin).toBe('1234');
});
