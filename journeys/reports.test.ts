/*
 * Walks the owner through the reports in a browser and holds what the screen says against a second
 * source. For today that source is the shop's own list of sales, for last month the sheet that
 * reached the printer. The test reads and changes the same books the service works with, so a sale
 * can be booked without a tap on the page.
 */
import { expect, type Page } from '@playwright/test';
import { salesOf, totalOf } from '../demo/day/dayFigures.ts';
import { calendarDay } from '../demo/day/registerDay.ts';
import { bookSale } from '../demo/sales/sales.ts';
import { sampleSale } from '../demo/sampleSale.ts';
import type { Shop } from '../demo/shop.ts';
import { test, typePin } from './shop.ts';

const figure = (page: Page, name: string) => page.getByRole('region', { name, exact: true }).locator('b').first();

/**
 * Sales count as today's when both times fall on the same calendar day. Cents become francs with
 * two digits, so 1250 reads "CHF 12.50". No apostrophe is put in for thousands, so the text suits
 * totals below CHF 1000.
 */
function soldToday(books: Shop): string {
  const today = calendarDay(books.now());
  const { totalCents } = totalOf(salesOf(books, ({ createdAt }) => calendarDay(createdAt) === today));
  return `CHF ${(totalCents / 100).toFixed(2)}`;
}

/** The amount at the right end of a line on paper. */
const amountOn = (paper: string, label: string) => new RegExp(`^${label}: +(.+)$`, 'm').exec(paper)?.[1];

test('the owner reads what was sold today, and prints the close of last month: screen and paper agree @sizes', async ({
  page,
  shop: { service },
}) => {
  const { shop: books, printer } = service;
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await page.getByRole('button', { name: 'Rapporte' }).click();
  await page.getByRole('tab', { name: 'Berichte' }).click();
  const revenue = figure(page, 'Umsatz');
  await expect(revenue).toHaveText(soldToday(books));
  await expect(page.getByRole('button', { name: 'Exportieren' })).toBeDisabled();
  await expect(page.getByText('Monatsabschluss: zuerst einen Monat wählen')).toBeVisible();

  const [colleague] = books.staff.slice(-1);
  if (colleague) bookSale(books, { staff: colleague, device: '', replay: false }, sampleSale(books, { espresso: 4 }));
  // The sale was booked past the page, so the period is changed and changed back before the figure
  // is read again.
  await page.getByRole('button', { name: 'Gestern' }).click();
  await page.getByRole('button', { name: 'Heute' }).click();
  await expect(revenue).toHaveText(soldToday(books));

  await page.getByRole('button', { name: 'Letzter Monat' }).click();
  // Wants an amount from 10'000.00 to 99'999.99, which also makes the test wait until today's
  // smaller figure is gone.
  await expect(revenue).toHaveText(/^CHF \d\d'\d{3}\.\d\d$/);
  await expect(page.getByText('Report wird aktualisiert...')).toBeHidden();
  await page.getByRole('button', { name: 'Exportieren' }).click();
  await page.getByText('Monatsabschluss gedruckt').waitFor();
  // The lines are joined with line breaks because amountOn looks for its label at the start of a
  // line.
  const paper = printer.sheets.at(-1)?.lines.join('\n') ?? '';
  const shown = ['Umsatz', 'Bestellungen', 'Durchschnittsbon'].map((name) => figure(page, name).textContent());
  const [total, orders, average] = await Promise.all(shown);
  expect(amountOn(paper, 'Brutto Total')).toBe(total);
  // The screen groups thousands and the paper does not: 1'234 there is 1234 here.
  expect(amountOn(paper, 'Bestellungen')).toBe(orders?.replace("'", ''));
  expect(amountOn(paper, 'Schnitt/Bestellung')).toBe(average);
  const net = await figure(page, 'Netto exkl. MwSt').textContent();
  expect(paper).toContain(net?.replace('CHF ', ''));

  const [year, month] = calendarDay(books.now()).split('-');
  await page.getByRole('button', { name: 'Eigenes Datum' }).click();
  for (const field of ['Von', 'Bis']) {
    await page.getByLabel(field, { exact: true }).click();
    for (const key of `01.${month}.${year}`) await page.getByRole('button', { name: key, exact: true }).click();
    await expect(page.getByLabel(field, { exact: true })).toHaveValue(`01.${month}.${year}`);
  }
});
