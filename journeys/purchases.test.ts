/*
 * Takes one purchase of old gold through the browser while reading the same shop's books and
 * printer directly, so the screen, the papers and the drawer are checked against each other. The
 * steps build on one another: the metal price has to be saved before the form can calculate with
 * it, and the purchase has to be booked before it can be cancelled. The drawer is compared with
 * its starting amount after both.
 */
import { expect, type Page } from '@playwright/test';
import { changeTrade } from '../demo/changeTrade.ts';
import { cashInDrawer } from '../demo/sales/cash.ts';
import { test, typeByHand, typePin } from './shop.ts';

async function picture(page: Page, name: string): Promise<void> {
  // Without SHOTS no picture is taken and the test goes on the same way; the width in the name
  // keeps pictures of several screen sizes apart.
  const { SHOTS } = process.env;
  if (SHOTS) await page.screenshot({ path: `${SHOTS}/purchase-${name}-${page.viewportSize()?.width}.png` });
}

test('old gold is bought for cash, and cancelled when the seller wants it back', { tag: '@sizes' }, async ({
  page,
  shop: { service },
}) => {
  test.slow();
  const { shop: books, printer } = service;
  changeTrade(books);
  // Read after changeTrade, so that whatever that does to the drawer is not mistaken for part of
  // the purchase.
  const before = cashInDrawer(books);
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await page.getByRole('button', { name: 'Ankauf', exact: true }).click();
  await page.getByText('Erbengemeinschaft Hürlimann').waitFor();
  await picture(page, 'list');

  await page.getByRole('button', { name: 'Edelmetallkurse' }).click();
  const prices = page.getByRole('dialog', { name: 'Edelmetallkurse' });
  await prices.getByRole('textbox', { name: 'Gold' }).click();
  for (const key of '52.34') await prices.getByRole('button', { name: key, exact: true }).click();
  await picture(page, 'prices');
  await prices.getByRole('button', { name: 'Speichern' }).click();
  await page.getByText('52.34 CHF/g').waitFor();

  await page.getByRole('button', { name: 'Neuer Ankauf' }).click();
  const form = page.getByRole('dialog', { name: 'Neuer Ankauf' });
  await form.getByRole('textbox', { name: 'In der Kartei suchen' }).click();
  await typeByHand(page, 'baum');
  await form.getByRole('button', { name: /^Nina Baumann/ }).waitFor();
  await picture(page, 'search');
  await form.getByRole('button', { name: /^Nina Baumann/ }).click();
  await form.getByRole('textbox', { name: 'Beschreibung' }).fill('Halskette, Verschluss defekt');
  await form.getByRole('textbox', { name: 'Gewicht' }).click();
  await picture(page, 'pad');
  for (const key of ['1', '0', '.', '5']) await form.getByRole('button', { name: key, exact: true }).click();
  // 10.5 g were typed and three quarters of them count as fine: 7.875 g × 52.34 = 412.1775, shown
  // as 412.18.
  await form.getByText('fein 7.875 g · Kurs 52.34 CHF/g · rechnerisch CHF 412.18').waitFor();
  await picture(page, 'form');
  await form.getByRole('button', { name: 'Ankauf buchen' }).click();
  await picture(page, 'question');
  // The question repeats the name of the form's button, so the search is limited to the
  // alertdialog.
  await page.getByRole('alertdialog').getByRole('button', { name: 'Ankauf buchen' }).click();

  await page.getByText(/^Ankauf gebucht: A-/).waitFor();
  await expect.poll(() => printer.sheets.length).toBe(2);
  const copies = printer.sheets.map(({ lines }) => lines.join('\n'));
  for (const copy of copies) expect(copy).toMatch(/Auszahlung total +CHF 412\.20/);
  // The payout is rounded to five centimes: 412.18 becomes 412.20, and 41220 cents leave the
  // drawer.
  expect(cashInDrawer(books)).toBe(before - 41220);

  await page.getByRole('button', { name: /Nina Baumann/ }).click();
  await picture(page, 'detail');
  await page.getByRole('button', { name: 'Stornieren' }).click();
  const question = page.getByRole('dialog', { name: 'Ankauf stornieren' });
  await question.getByRole('textbox', { name: 'Grund' }).fill('Verkäuferin tritt zurück');
  await picture(page, 'cancel');
  await question.getByRole('button', { name: 'Stornieren' }).click();
  await page.getByText('Storniert — Verkäuferin tritt zurück').waitFor();
  await picture(page, 'cancelled');
  expect(cashInDrawer(books)).toBe(before);
});
