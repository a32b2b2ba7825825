/*
 * Takes one pair of earrings through the stock screens in a real browser and compares what the
 * page shows with what the demo service has printed. The journey prints labels, scans the code
 * read from the first label at the till, in the stock list and in the return dialog, and ends at
 * the list of movements. Its steps depend on one another: without the labels there is no code to
 * scan, and the stock of 8 falls to 5 through the return booked midway.
 */
import { expect as hastily, type Page } from '@playwright/test';
import { changeTrade } from '../demo/changeTrade.ts';
import { LABEL_PRINTER_ADDRESS } from '../demo/printers.ts';
import { scan, test, typePin } from './shop.ts';

const expect = hastily.configure({ timeout: 20_000 });

test.use({ stored: { pos_label_printer_address: LABEL_PRINTER_ADDRESS } });

const picture = async (page: Page, name: string) => {
  const { SHOTS } = process.env;
  // Takes no picture unless SHOTS names a folder. The viewport width in the name keeps runs at
  // different sizes apart, as in stock-list-1280.png.
  if (SHOTS) await page.screenshot({ path: `${SHOTS}/stock-${name}-${page.viewportSize()?.width}.png` });
};

test('a label sells its product, and what goes back to the supplier leaves the stock', async ({ page, shop }) => {
  const { shop: books, printer, labelPrinter } = shop.service;
  changeTrade(books);
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  const open = (screen: string) => page.getByRole('button', { name: screen, exact: true }).click();

  await open('Lager');
  const creoles = page.getByRole('button', { name: /^Creolen Silber/ });
  await expect(creoles).toContainText('8');
  await picture(page, 'list');
  const search = page.getByRole('textbox', { name: 'Artikel suchen (Name)' });
  const first = page.getByRole('button', { name: /^Trauring Gold, Weite 52/ });
  // The wheel scrolls whatever lies under the pointer, so the pointer has to be over the list
  // first.
  await first.hover();
  await page.mouse.wheel(0, 600);
  await expect(first).not.toBeInViewport();
  await search.fill('e'); // what is found begins at its top
  await expect(first).toBeInViewport();
  await search.fill('');
  await creoles.locator('..').getByRole('button', { name: 'Etiketten drucken' }).click();
  const labels = page.getByRole('dialog', { name: 'Etiketten drucken' });
  // The dialog starts at one label, so two taps on + 1 make the three that are counted below.
  for (let more = 0; more < 2; more += 1) await labels.getByRole('button', { name: '+ 1' }).click();
  await picture(page, 'label');
  await labels.getByRole('button', { name: 'Etiketten drucken' }).click();
  await expect(page.getByText('Etiketten an den Drucker gesendet.')).toBeVisible();
  expect(labelPrinter.labels).toHaveLength(3);

  await open('Kasse');
  // Waits for the till to be up, so that the scan does not still reach the stock screen.
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
  const code = labelPrinter.labels[0]?.fields.find((field) => field.code)?.text ?? '';
  await scan(page, code);
  await expect(page.getByRole('button', { name: 'Kassieren CHF 89.00' })).toBeVisible();

  await open('Lager');
  await expect(creoles).toBeVisible();
  await scan(page, code);
  await expect(search).toHaveValue(code);
  await page.getByRole('button', { name: 'Retoure an Lieferant' }).click();
  const back = page.getByRole('dialog', { name: 'Retoure an Lieferant' });
  await scan(page, `a${code}`); // some scanners put a letter before it
  // The scan adds no piece by itself. Three taps make the three pieces: 8 - 3 = 5 in the list and
  // Menge: 3 on the slip. The one piece in the cart was never paid for and takes nothing off.
  for (let piece = 0; piece < 3; piece += 1) await back.getByRole('button', { name: /^Creolen Silber/ }).click();
  await back.getByRole('button', { name: 'Etui & Co.' }).click();
  await picture(page, 'return');
  await back.getByRole('button', { name: 'Buchen' }).click();
  await expect(page.getByText(/Rücksendeschein SR-301 wurde gebucht/)).toBeVisible();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(creoles).toContainText('5');
  // Asked again until the sheet is there, since the printer is not part of the page. The s flag
  // lets .* run across the line breaks put in by join.
  await expect.poll(() => printer.sheets.at(-1)?.lines.join('\n')).toMatch(/SR-301.*Etui & Co.*Menge: 3/s);

  await creoles.click();
  await expect(page.getByText('Bahnhofplatz')).toBeVisible();
  await picture(page, 'product');
  await page.getByRole('button', { name: 'Fertig' }).click();
  // The branches have so many of all sizes together.
  await search.fill('');
  await first.click();
  await expect(page.getByRole('dialog').getByText('Trauring Gold', { exact: true })).toBeVisible();
  await page.getByRole('button', { name: 'Fertig' }).click();
  await page.getByRole('tab', { name: 'Bewegungen' }).click();
  await page.getByRole('button', { name: 'Retoure', exact: true }).click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Creolen' })).toContainText('-3→ 5');
  await picture(page, 'movements');
  await page.getByRole('button', { name: 'Drucken' }).click();
  // Until the new sheet arrives, the last one is still the return slip, which does not match, so
  // the poll goes on.
  await expect.poll(() => printer.sheets.at(-1)?.lines.join('\n')).toMatch(/WARENBEWEGUNGEN.*-3 -> 5/s);
});
