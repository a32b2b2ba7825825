import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

/** Sells a soup and an espresso for cash. */
async function sell(page: Page): Promise<void> {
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

test('a dish and a drink come out where they are made, also after the paper was out', async ({ page, shop }) => {
  const { kitchenPrinter, barPrinter } = shop.service;
  const papers = () => [kitchenPrinter, barPrinter].map(({ sheets }) => sheets.length);
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await sell(page);
  await expect.poll(papers).toEqual([1, 1]);
  expect(kitchenPrinter.sheets[0]?.lines.join('\n')).toMatch(/\*\*\* BEZAHLT \*\*\*.*1x Tagessuppe/s);
  expect(barPrinter.sheets[0]?.lines.join('\n')).toMatch(/\*\*\* BEZAHLT \*\*\*.*1x Espresso/s);
  await page.getByRole('button', { name: 'Fertig' }).click();

  await kitchenPrinter.setTrouble('paperOut', true);
  await sell(page);
  const alert = page.getByRole('alertdialog', { name: 'Drucken fehlgeschlagen' });
  await expect(alert).toContainText('(Küche)');
  await kitchenPrinter.setTrouble('paperOut', false);
  await alert.getByRole('button', { name: 'Erneut drucken' }).click();
  await expect.poll(papers).toEqual([2, 2]);
  await expect(alert).toBeHidden();
});
