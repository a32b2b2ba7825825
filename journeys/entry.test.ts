/*
 * Checks how lines get into the cart, with their options, discounts, typed prices, weights, notes
 * and courses, and also how a table's ticket is loaded and a missing PIN is set. `beforeEach`
 * leaves a signed-in register for each test. `press` and `pick` tap, while `typeByHand` stands for
 * a keyboard. The prices in button names are assertions too: pressing 'Hinzufügen — CHF 13.60'
 * fails if the register works out another sum.
 */
import { expect, type Page } from '@playwright/test';
import { expectSold } from './counter.ts';
import { test, typeByHand, typePin } from './shop.ts';

test.beforeEach(async ({ page }) => {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  // Retries until the button is there, so no test begins while the sign-in is still running.
  await expect(page.getByRole('button', { name: 'PAUSE' })).toBeVisible();
});

/**
 * A string must equal the whole button name, while for a pattern its own anchors decide. 'Rabatt'
 * therefore does not hit '% Rabatt'.
 */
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
  // The press on '+ 1' made it two, so one pot costs 6.80.
  await press(page, 'Hinzufügen — CHF 13.60');

  await press(page, /^Latte Macchiato/);
  await press(page, /^Hafermilch/);
  await press(page, '% Rabatt');
  await press(page, '10%');
  // 10% off 6.70 leaves 6.03, which is rounded to 6.05 because cash prices go in steps of five
  // Rappen. The brackets hold the price before the discount.
  await press(page, 'Hinzufügen — CHF 6.05 (CHF 6.70)');

  // The cheaper side dish is included.
  await pick(page, /^Warme Küche/, /^Älplermagronen/);
  await press(page, /^Rösti/);
  await press(page, /^Apfelmus/);
  await press(page, 'Preis ändern');
  await page.getByLabel('Neuer Stückpreis (CHF)').fill('20');
  await page.keyboard.press('Enter');
  await page.getByRole('dialog').getByRole('button', { name: '+ 1' }).click();
  // Two at the list price of 21.50 make the 43.00 in brackets. The typed 20 replaces the whole
  // unit price, side dishes included, so two cost 40.00.
  await press(page, 'Hinzufügen — CHF 40.00 (CHF 43.00)');

  await pick(page, /^Käse & Feinkost/, /^Bergkäse/);
  // Grams typed into a field for kilograms: the register has to ask before it takes 347 kg, and
  // 'Zurück' leads back to correct the weight.
  await page.getByLabel('Menge (kg)').fill('347');
  await press(page, 'In den Warenkorb');
  await expect(page.getByText(/^347 kg für CHF .*: Stimmt diese Menge\?$/)).toBeVisible();
  await press(page, 'Zurück');
  await page.getByLabel('Menge (kg)').fill('0,347');
  await press(page, 'In den Warenkorb');

  await pick(page, /^Geschenke/, /^Geschenkkorb/);
  await press(page, 'In den Warenkorb');
  await expect(page.getByText('Bitte einen Betrag eingeben.')).toBeVisible();
  // A decimal comma is accepted, so this is 45.50. The first Enter moves on to the text, and the
  // second one finishes the dialog.
  await typeByHand(page, '45,5');
  await page.keyboard.press('Enter');
  await typeByHand(page, 'Mit Karte');
  await page.keyboard.press('Enter');
  await expect(page.getByRole('dialog')).toBeHidden();

  // The shop works every line out anew and refuses a price that it finds wrong.
  await press(page, 'Kassieren CHF 116.25');
  await press(page, 'Passend');
  await press(page, 'Bargeld - Abschliessen');
  await expectSold(page);
  expect(shop.orders.at(-1)).toMatchObject({ totalCents: 11625, payments: [{ amountCents: 11625 }] });
});

test('the details of a service are asked for, stand in the note and can be changed there', async ({ page }) => {
  await pick(page, /^Torten & Kuchen/, /^Geburtstagstorte/);
  await typeByHand(page, '85');
  await press(page, 'In den Warenkorb');
  await page.getByLabel('Abholung').fill('Samstag');
  await page.getByLabel('Personen').fill('12');
  await press(page, 'Hinzufügen — CHF 85.00');
  // The missing filling stops the line from being added, but what was typed for the other fields
  // survives the message, as the note below shows.
  await expect(page.getByRole('alertdialog')).toContainText('Pflichtfeld fehlt: Füllung');
  await press(page, 'OK');
  await press(page, 'Himbeer');
  await press(page, 'Hinzufügen — CHF 85.00');

  // The cart line carries the details in its name, and pressing it opens them for a change. The
  // free note is put behind them with the same separator.
  await press(page, /Abholung: Samstag · Personen: 12 · Füllung: Himbeer/);
  await page.getByLabel('Personen').fill('14');
  await page.getByLabel('Notiz').fill('Ohne Nüsse');
  await press(page, /^Speichern/);
  await expect(page.getByText('Abholung: Samstag · Personen: 14 · Füllung: Himbeer · Ohne Nüsse')).toBeVisible();
});

test('whoever types needs no tap: Enter leads through a dialog and finishes it', async ({ page }) => {
  // Enter follows each text, so the order of the arguments must be the order in which the dialog
  // asks.
  const type = async (...texts: string[]) => {
    for (const text of texts) {
      await typeByHand(page, text);
      await page.keyboard.press('Enter');
    }
  };
  await press(page, 'Manuelle Eingabe');
  await type('12,5', 'Reparatur');
  await press(page, 'Diverses');
  await type('Karte', '3');
  await press(page, 'Produkt suchen');
  await type('bergk', '0,5');
  // 12.50 + 3.00 + 16.00 for half a kilogram of cheese make 31.50. 'Manuelle Eingabe' takes the
  // amount first, 'Diverses' the text first.
  await expect(page.getByRole('button', { name: 'Kassieren CHF 31.50' })).toBeVisible();

  await press(page, 'Aktionen');
  await press(page, 'Rabatt');
  await type('10');
  await press(page, 'Rabatt: 10%');
  await type('20');
  await press(page, 'Ersetzen');
  // The second discount replaces the first: 31.50 less 20% is 25.20. Both together would have left
  // 22.68.
  await expect(page.getByRole('button', { name: 'Kassieren CHF 25.20' })).toBeVisible();
});

test('courses are for guests who eat here, and a coffee has no serial number', async ({ page }) => {
  const dialog = page.getByRole('dialog', { name: 'Cappuccino' });
  const course = dialog.getByRole('button', { name: '2. Gang' });
  await press(page, /^Cappuccino/);
  await expect(dialog.getByText('Seriennummer erfassen')).toBeHidden();
  await course.click();
  await press(page, /^Hinzufügen/);
  await press(page, 'Mitnehmen');
  // The pattern ends at the price, so it finds the product and not the cart line, whose name has
  // '2. Gang' in it.
  await press(page, /^Cappuccino CHF 5.40$/);
  // Checked first, because the course button would also count as hidden if the dialog had not
  // opened.
  await expect(dialog).toBeVisible();
  await expect(course).toBeHidden();
  await dialog.getByRole('button', { name: 'Schliessen' }).click();
  await press(page, /^Cappuccino 2. Gang/); // the line has one
  await expect(course).toBeVisible();
});

test('the cart joins the open ticket of a table', async ({ page }) => {
  await press(page, /^Espresso/);
  await press(page, 'Tisch auswählen');
  await press(page, /^3 /);
  await press(page, 'Bestehenden Bon laden');
  await expect(page.getByRole('button', { name: 'Tisch 3', exact: true })).toBeVisible();
  // Before the ticket was loaded the cart held one entry, the espresso. The assertion retries
  // until the count is a different one.
  await expect(page.getByRole('complementary', { name: 'Warenkorb' }).getByRole('listitem')).not.toHaveCount(1);
});

test('whoever has no PIN is offered one once before the register locks', async ({
  page,
  shop: {
    service: { shop },
  },
}) => {
  const sandra = shop.staff.find(({ id }) => id === 'sandra');
  // Removed after `beforeEach` has signed in with it. The object belongs to the service's own
  // staff list, so it also shows the new PIN at the end.
  delete sandra?.pin;
  await press(page, 'PAUSE');
  await press(page, /^Kasse sperren/);
  await press(page, 'Kasse sperren / Mitarbeiterwechsel');
  // The letter is dropped and 1234 remains. It differs from 1243 at first and matches once the
  // repetition is typed correctly.
  await page.getByLabel('PIN (4 Ziffern)').fill('12x34');
  await page.getByLabel('PIN wiederholen').fill('1243');
  await press(page, 'PIN festlegen');
  await expect(page.getByText('Die PINs stimmen nicht überein.')).toBeVisible();
  await page.getByLabel('PIN wiederholen').fill('1234');
  await press(page, 'PIN festlegen');
  await expect(page.getByRole('dialog', { name: 'Kasse ist gesperrt' })).toBeVisible();
  expect(sandra?.pin).toBe('1234');
});
