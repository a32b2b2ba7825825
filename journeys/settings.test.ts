/*
 * Changes the receipt and the printer settings in a browser and reads the result from the shop's
 * own data. The first test starts with a refused request, so that saving is possible only after
 * the settings have arrived, and then looks at single pixels of the stored logo. The second
 * changes a printer behind the open dialog, as another register would, and expects both changes to
 * survive.
 */
import { createCanvas, loadImage } from '@napi-rs/canvas';
import { expect } from '@playwright/test';
import { test, typePin } from './shop.ts';

/** Black on nothing. */
const transparentLogo = `<svg xmlns="http://www.w3.org/2000/svg" width="600" height="200"><circle cx="300" cy="100" r="90"/></svg>`;

test('the receipt gets a new text and a logo, once the settings have loaded', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  books.failures = [{ kind: 'refuse', path: 'GET /pos/receipt-settings' }];
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await page.getByRole('button', { name: 'Einstellungen' }).click();
  await page.getByRole('tab', { name: 'Drucker' }).click();
  const card = page.getByRole('region', { name: 'Bon-Einstellungen' });
  await expect(card).toContainText('Daten konnten nicht geladen werden.');
  // As long as nothing has loaded there is no key to save with, so empty fields cannot replace the
  // stored settings.
  await expect(card.getByRole('button', { name: 'Speichern' })).toBeHidden();
  books.failures = [];
  await card.getByRole('button', { name: 'Erneut versuchen' }).click();

  const save = page.getByRole('button', { name: 'Änderungen speichern' });
  await expect(card.getByLabel('Bon-Kopfzeile')).toHaveValue(books.receiptSettings.bonHeader);
  await expect(save).toBeDisabled();
  await card.getByLabel('Bon-Kopfzeile').fill('Seit 1931');
  // The wait begins before the tap, because the event could otherwise pass before anybody listens.
  const choosing = page.waitForEvent('filechooser');
  await card.getByRole('button', { name: 'Logo ändern' }).click();
  await (await choosing).setFiles({ name: 'l.svg', mimeType: 'image/svg+xml', buffer: Buffer.from(transparentLogo) });
  await expect(card.getByRole('img', { name: 'Logo' })).toBeVisible();
  await save.click();
  await expect(page.getByText('Alle Änderungen gespeichert')).toBeVisible();
  await expect(save).toBeDisabled();

  // The phone number was not touched, so it must still be stored after saving.
  expect(books.receiptSettings).toMatchObject({ bonHeader: 'Seit 1931', locationPhone: expect.any(String) });
  const logo = await loadImage(books.receiptSettings.logoUrl);
  const drawing = createCanvas(logo.width, logo.height).getContext('2d');
  drawing.drawImage(logo, 0, 0);
  // Gives the red part of one pixel, from 0 for black to 255 for white. A transparent pixel would
  // read 0 on this empty canvas.
  const brightnessAt = (x: number, y: number) => drawing.getImageData(x, y, 1, 1).data[0] ?? 0;
  expect([logo.width, logo.height]).toEqual([300, 100]);
  // The corner lies outside the circle and was transparent, so it has to have become white. The
  // logo is stored at half its size, which moves the centre of the circle from 300, 100 to 150,
  // 50.
  expect(brightnessAt(2, 2)).toBeGreaterThan(240);
  expect(brightnessAt(150, 50)).toBeLessThan(15);
});

test('what is chosen for a printer at one register stays when another one changes something else', async ({
  page,
  shop,
}) => {
  const { printers } = shop.service.shop;
  const kitchen = () => printers.find(({ id }) => id === 'printer-kueche');
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  const settings = page.getByRole('button', { name: 'Einstellungen' });
  await expect(settings).toBeVisible();
  // The register has asked for the printers once before they change. The three categories expected
  // below therefore show that opening the settings brings newer data.
  await expect.poll(() => shop.service.shop.requests.some(({ url }) => url === '/pos/printers')).toBe(true);
  Object.assign(kitchen() ?? {}, { categoryIds: ['warme-kueche', 'suesses', 'brot'] });
  await settings.click();
  await page.getByRole('tab', { name: 'Drucker' }).click();
  const card = page.getByRole('region', { name: 'Küche' });
  await expect(card).toContainText('3 Kategorien');
  await card.getByRole('button', { name: 'Bearbeiten' }).click();
  // The dialog opened with three categories and the shop now has one. Saving the new name must not
  // write the three back.
  Object.assign(kitchen() ?? {}, { categoryIds: ['warme-kueche'] });
  const dialog = page.getByRole('dialog', { name: 'Bearbeiten' });
  await dialog.getByRole('textbox').fill('Küche unten');
  await dialog.getByRole('button', { name: 'Speichern' }).click();
  await expect.poll(() => kitchen()).toMatchObject({ label: 'Küche unten', categoryIds: ['warme-kueche'] });
});
