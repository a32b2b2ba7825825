/*
 * Changes products, option groups and categories in the settings and checks that the register, the
 * receipt and the books follow. `beforeEach` signs in and opens the product management, where each
 * test begins. `save` waits for the confirmation, so that the next step works with stored data.
 * The last two tests deal with changes that happen around a save, once on the keyboard and once in
 * the service's own menu.
 */
import { expect, type Page } from '@playwright/test';
import { test, typeByHand, typePin } from './shop.ts';

test.beforeEach(async ({ page }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await page.getByRole('button', { name: 'Einstellungen' }).click();
  await page.getByRole('tab', { name: 'Verwaltung' }).click();
  await page.getByRole('button', { name: 'Produkte verwalten' }).click();
});

/**
 * Strings must match the full name, so 'Espresso' does not hit other products that contain the
 * word.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();

async function save(page: Page): Promise<void> {
  await press(page, 'Speichern');
  await expect(page.getByText('Gespeichert')).toBeVisible();
}

/**
 * Does nothing unless SHOTS names a folder. The viewport width in the file name keeps runs of
 * different sizes apart.
 */
async function shot(page: Page, name: string): Promise<void> {
  const { SHOTS } = process.env;
  if (SHOTS) await page.screenshot({ path: `${SHOTS}/menu-${name}-${page.viewportSize()?.width}.png` });
}

test('the owner changes a price and adds a product; the next guest gets both', async ({ page, shop }) => {
  test.slow();
  const { shop: books, printer } = shop.service;
  await page.getByRole('textbox', { name: 'Produkt suchen…' }).fill('espresso');
  await press(page, 'Espresso');
  await page.getByLabel('Standardpreis (CHF)').click();
  // Each character, the point included, is a key on the screen. The entry replaces the old price
  // and is not appended to it.
  for (const key of '4.70') await press(page, key);
  await shot(page, 'price');
  await save(page);

  await page.getByRole('tab', { name: 'Optionsgruppen' }).click();
  await press(page, 'Neue Optionsgruppe');
  await page.getByLabel('Name der Gruppe').fill('Streusel');
  await press(page, 'Option hinzufügen');
  await page.getByLabel('Option 1', { exact: true }).fill('Mandeln');
  await page.getByLabel('Aufpreis (CHF) 1').click();
  // An amount may begin with the point: '.8' is a surcharge of 0.80.
  for (const key of '.8') await press(page, key);
  await save(page);
  await shot(page, 'group');

  await page.getByRole('tab', { name: 'Produkte' }).click();
  await press(page, 'Neues Produkt');
  await page.getByLabel('Produktname').fill('Birnbrot');
  await page.getByLabel('Standardpreis (CHF)').click();
  await typeByHand(page, '8,5');
  await press(page, 'Backwaren');
  await press(page, 'Reduziert (2.6%)');
  await shot(page, 'new');
  await save(page);
  // The new product must be scrolled into view in the list, not merely be part of it.
  await expect(page.getByRole('button', { name: 'Birnbrot', exact: true })).toBeInViewport();
  await press(page, 'Optionsgruppe hinzufügen');
  await press(page, /^Streusel/);
  await expect(page.getByRole('button', { name: 'Optionsgruppe entfernen: Streusel' })).toBeVisible();
  await page.getByRole('switch', { name: 'Zeitplan verwenden' }).click();
  // Each day gets its switch pressed, so that the product can be sold further down on whatever
  // weekday the test runs.
  for (const day of ['Mo', 'Di', 'Mi', 'Do', 'Fr', 'Sa', 'So'])
    await page.getByRole('switch', { name: `Tag aktivieren ${day}` }).click();
  await shot(page, 'schedule');
  await save(page);

  await page.getByRole('tab', { name: 'Kategorien' }).click();
  // The two characters just make the loop run twice. After each move it waits for an enabled
  // button before going on.
  for (const _ of 'ab') {
    await press(page, 'Nach oben: Backwaren');
    await expect(page.getByRole('button', { name: /^Nach unten: Heiss/ })).toBeEnabled();
  }
  await shot(page, 'categories');
  await press(page, 'Schliessen');

  await press(page, /^Kasse/);
  // The list must match in number and order, so Backwaren now stands before Heissgetränke.
  await expect(page.getByRole('navigation').getByRole('button', { name: /^(Backwaren|Heissgetränke)/ })).toHaveText([
    /^Backwaren/,
    /^Heissgetränke/,
  ]);
  await press(page, /^Heissgetränke/);
  await press(page, /^Espresso CHF 4.70/);
  await press(page, /^Backwaren/);
  await press(page, /^Birnbrot/);
  await press(page, /^Mandeln/);
  // 8.50 for the product and 0.80 for the almonds make 9.30, and with the espresso at its new
  // price of 4.70 the cart comes to 14.00.
  await press(page, 'Hinzufügen — CHF 9.30');
  await press(page, 'Kassieren CHF 14.00');
  await press(page, 'Passend');
  await press(page, 'Bargeld - Abschliessen');
  await press(page, 'Ohne Stempel weiter');
  await press(page, /Drucken/);
  // Nothing else has been printed until now, so the first sheet is the receipt.
  await expect.poll(() => printer.sheets.length).toBe(1);
  expect(printer.sheets[0]?.lines.join('\n')).toMatch(
    /Espresso +CHF 4\.70.*Birnbrot +CHF 9\.30.*Mandeln.*TOTAL +CHF 14\.00/s,
  );
  // The books must hold exactly these two lines in this order, with the surcharge inside the line
  // total of 930.
  expect(books.orders.at(-1)?.items).toMatchObject([
    { productName: 'Espresso', lineGrossCents: 470 },
    { productName: 'Birnbrot', lineGrossCents: 930 },
  ]);
});

test('what is typed while a product is being saved is not taken for saved', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  await press(page, 'Espresso');
  const name = page.getByLabel('Produktname');
  await name.fill('Kurzer');
  // Holds the save back for 1.5 seconds, which leaves time to type into the name field before the
  // answer comes.
  books.failures = [{ kind: 'slow', path: 'PUT', ms: 1500, times: 1 }];
  await press(page, 'Speichern');
  await name.focus();
  await typeByHand(page, 'Langer');
  await expect(page.getByText('Gespeichert')).toBeVisible();
  // Read after the confirmation. The test leaves open whether the late typing is refused or
  // stored; it asks that the field shows the name the service really has.
  const stored = books.menu.flatMap(({ products }) => products).find(({ id }) => id === 'espresso');
  await expect(name).toHaveValue(stored?.name ?? '');
});

test('after a save the owner sees the price that another register has set meanwhile', async ({ page, shop }) => {
  const espresso = shop.service.shop.menu.flatMap(({ products }) => products).find(({ id }) => id === 'espresso');
  await page.getByRole('textbox', { name: 'Produkt suchen…' }).fill('espresso');
  await press(page, 'Espresso');
  const price = page.getByLabel('Standardpreis (CHF)');
  await expect(price).toHaveValue('4.50');
  // Changes the service's own object while the form still shows 4.50, as a second register would.
  Object.assign(espresso ?? {}, { basePriceCents: 490 });
  await page.getByLabel('Produktname').fill('Kurzer Espresso');
  await save(page);
  await expect(price).toHaveValue('4.90');
  // Just the name was edited, so the save must not write the old 450 back over the new price.
  // `espresso` was looked up before the save, so this relies on the service updating the product
  // in place.
  expect(espresso).toMatchObject({ name: 'Kurzer Espresso', basePriceCents: 490 });
});
