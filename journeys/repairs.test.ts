/*
 * Follows one repair from intake to pickup across the screen, the printed slips and the books,
 * with a second register selling in between. The repair is charged as part of an ordinary sale and
 * linked to that sale afterwards, so the payment has to come before the link. The number REP-1052
 * runs through all of it and depends on the repairs already in the books.
 */
import { expect as hastily } from '@playwright/test';
import { changeTrade } from '../demo/changeTrade.ts';
import { payInCash, press, signIn } from './counter.ts';
import { scan, test } from './shop.ts';

/**
 * Applies to the assertions written here; those inside imported helpers do not get their patience
 * from this line.
 */
const expect = hastily.configure({ timeout: 20_000 });

test('a watch is taken in, found by its slip, charged together with a strap, and goes home with a slip of its own', async ({
  page,
  secondPage,
  shop,
}) => {
  test.slow(); // two registers sell
  const { shop: books, printer } = shop.service;
  // A function, so that each poll reads the sheets printed up to that moment.
  const papers = () => printer.sheets.map(({ lines }) => lines.join('\n'));
  changeTrade(books);
  await page.goto('/');
  await signIn(page);
  await press(page, /^Rep\/Sonderbest/);

  await press(page, 'Annahme');
  const intake = page.getByRole('dialog', { name: 'Annahme' });
  await intake.getByLabel('Telefon').fill('079 555 21 14');
  await intake.getByRole('button', { name: /Kunde erkannt: Nina Baumann/ }).click();
  await intake.getByLabel('Objekt/Gerät').fill('Armbanduhr');
  await intake.getByLabel('Mangel/Auftrag').fill('Bleibt stehen');
  // Typed the way people write it; apostrophe and dash have to be understood as 1250.00.
  await intake.getByLabel('Kostenvoranschlag').fill("1'250.–");
  await intake.getByRole('button', { name: 'Annehmen' }).click();
  const repair = page.getByRole('dialog', { name: 'REP-1052' });
  await expect(repair).toContainText('CHF 1250.00');
  await expect.poll(() => papers().join()).toMatch(/REPARATUR-ANNAHME.*REP-1052.*GESCHAEFTS-KOPIE/s);
  await repair.getByRole('button', { name: 'Schliessen', exact: true }).click();

  // Each slip takes the place of the one before, wherever the focus is.
  await scan(page, 'TREP/1042');
  // Waits for the first result, so that the second scan really has one to replace.
  await expect(page.getByRole('button', { name: /^REP-1042/ })).toBeVisible();
  await scan(page, 'TREP/1052');
  await press(page, /^REP-1052/);
  await repair.getByRole('button', { name: 'Fertig' }).click();
  await repair.getByRole('button', { name: 'Abholen & kassieren' }).click();
  await page.getByRole('dialog', { name: 'Betrag (CHF)' }).getByRole('button', { name: 'Bestätigen' }).click();
  await page.getByRole('alertdialog').getByRole('button', { name: 'Abholen & kassieren' }).click();

  await expect(page.getByText('Reparatur REP-1052')).toBeVisible();
  await press(page, /^Uhren/);
  await press(page, /^Uhrenarmband schwarz/);
  // 1250.00 for the repair and 69.00 for the strap.
  await payInCash(page, '1319.00');
  // This sale comes after the one with the repair, so the newest sale is no longer the one to
  // link.
  await signIn(secondPage);
  await press(secondPage, 'Ohrschmuck');
  await press(secondPage, /^Creolen/);
  await payInCash(secondPage, '89.00');

  await press(page, /^Rep\/Sonderbest/);
  await expect(page.getByText(/^REP-1052 mit Bon/)).toBeVisible();
  await press(page, 'Verknüpfen & abgeholt');
  await expect(page.getByText('Bon verknüpft — als abgeholt markiert.')).toBeVisible();
  // Found by the article's name and not by its place, since the earrings were sold later.
  const sale = books.orders.find(({ items }) => items.some(({ productName }) => productName.includes('REP-1052')));
  expect(books.repairs.at(-1)).toMatchObject({ status: 'PICKED_UP', orderId: sale?.id });
  await expect.poll(() => papers().at(-1)).toMatch(/REPARATUR-ABSCHLUSS.*Betrag: +CHF 1250\.00/s);
});
