/*
 * Follows orders to the kitchen and bar printers after the kitchen's printer has been deleted and
 * set up anew. `setUpKitchenPrinter` goes through the settings, `sell` then makes one bon for each
 * printer, and the sheets are counted in the service. The same is done again with the paper out,
 * where a retry has to bring the missing bon and nothing twice.
 */
import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

/** Sells a soup and an espresso for cash. */
async function sell(page: Page): Promise<void> {
  // The soup and the espresso come from different categories, which are printed on different
  // printers. The function stops before 'Fertig', so the caller has to leave the last screen.
  await page.getByRole('button', { name: /^Heissgetränke/ }).click();
  await page.getByRole('button', { name: /^Espresso CHF/ }).click();
  await page.getByRole('button', { name: /^Warme Küche/ }).click();
  await page.getByRole('button', { name: /^Tagessuppe CHF/ }).click();
  await page.getByRole('button', { name: /^Kassieren CHF/ }).click();
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await payment.getByRole('button', { name: 'Passend' }).click();
  await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await page.getByRole('button', { name: 'Ohne Stempel weiter' }).click();
}

/** Deletes the kitchen's printer and sets it up again, as somebody does who has never done it. */
async function setUpKitchenPrinter(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Einstellungen' }).click();
  await page.getByRole('tab', { name: 'Drucker' }).click();
  const card = page.getByRole('region', { name: 'Küche' });
  await card.getByRole('button', { name: 'Löschen' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Löschen' }).click();
  await expect(card).toBeHidden();

  await page.getByRole('button', { name: 'Drucker hinzufügen' }).click();
  const wizard = page.getByRole('dialog', { name: 'Drucker hinzufügen' });
  await wizard.getByRole('button', { name: 'Netzwerk' }).click();
  // The printer's button appears once the search has found it, hence the longer limit.
  await wizard.getByRole('button', { name: /127\.0\.0\.12:9100/ }).click({ timeout: 20_000 });
  await wizard.getByLabel('Bezeichnung').fill('Küche');
  // `exact` keeps this apart from 'Warme Küche', the category chosen next.
  await wizard.getByRole('button', { name: 'Küche', exact: true }).click();
  await wizard.getByRole('button', { name: 'Warme Küche' }).click();
  // Saving stays blocked until a test print has been sent, so the order of these steps matters.
  await expect(wizard.getByRole('button', { name: 'Speichern' })).toBeDisabled();
  await wizard.getByRole('button', { name: 'Test-Druck senden' }).click();
  await wizard.getByRole('button', { name: 'Speichern' }).click();
  await expect(card).toContainText('Online');
  await expect(card).toContainText('1 Kategorie');
  await page.getByRole('button', { name: 'Kasse', exact: true }).first().click();
}

test('a printer set up anew gets what it is to print, also after its paper was out', async ({ page, shop }) => {
  test.slow(); // looking for a printer takes seconds by itself
  const { kitchenPrinter, barPrinter } = shop.service;
  // Sheets of kitchen and bar, in this order.
  const papers = () => [kitchenPrinter, barPrinter].map(({ sheets }) => sheets.length);
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await setUpKitchenPrinter(page);
  // A new printer gets images.
  expect(new Set(kitchenPrinter.sheets.pop()?.lines)).toEqual(new Set(['[Bild]']));
  await sell(page);
  await expect.poll(papers).toEqual([1, 1]);
  expect(new Set(kitchenPrinter.sheets[0]?.lines)).toEqual(new Set(['[Bild]']));
  // The bar's printer was not touched and still prints text. The `s` flag lets the pattern run
  // across line breaks.
  expect(barPrinter.sheets[0]?.lines.join('\n')).toMatch(/\*\*\* BEZAHLT \*\*\*.*1x Espresso/s);
  await page.getByRole('button', { name: 'Fertig' }).click();

  await kitchenPrinter.setTrouble('paperOut', true);
  await sell(page);
  const alert = page.getByRole('alertdialog', { name: 'Drucken fehlgeschlagen' });
  await expect(alert).toContainText('(Küche)');
  await kitchenPrinter.setTrouble('paperOut', false);
  await alert.getByRole('button', { name: 'Erneut drucken' }).click();
  // Each printer has one sheet per sale. The retry adds the kitchen's second one, while the bar's
  // came with the sale itself and must not be repeated.
  await expect.poll(papers).toEqual([2, 2]);
  await expect(alert).toBeHidden();
});
