import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

const look = async (page: Page, name: string): Promise<void> => {
  const { SHOTS } = process.env;
  if (SHOTS) await page.screenshot({ path: `${SHOTS}/settings-${name}-${page.viewportSize()?.width}.png` });
};

test('the owner sets up shop and register; whoever takes over finds only what staff may use @sizes', async ({
  page,
  shop,
}) => {
  const { shop: books } = shop.service;
  const tab = (name: string) => page.getByRole('tab', { name, exact: true }).click();
  const dialog = (name: string) => page.getByRole('dialog', { name });
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await page.getByRole('button', { name: 'Einstellungen' }).click();

  const business = page.getByRole('region', { name: 'Geschäfts-Einstellungen' });
  await business.getByRole('switch', { name: 'Lieferung' }).click();
  await business.getByRole('switch', { name: 'Online' }).click();
  await expect(business).toContainText('Geschäft ist offline — keine neuen Bestellungen');
  expect(books.switches).toMatchObject({ isOnline: false, allowDelivery: false, allowPickup: true });

  await page.getByRole('switch', { name: 'Kasse automatisch sperren' }).click();
  await look(page, 'general');
  await page.getByRole('button', { name: 'Änderungen speichern' }).click();
  await expect(page.getByText('Alle Änderungen gespeichert')).toBeVisible();
  expect(books.receiptSettings.inactivityLockSec).toBe(300);

  const opening = page.waitForEvent('popup');
  await page.getByRole('button', { name: 'Owner-Panel öffnen' }).click();
  const panel = await opening;
  await expect(panel.getByText('Angemeldet: Sandra Keller')).toBeVisible();
  expect(await panel.evaluate(() => window.opener)).toBeNull();
  await panel.close();

  await page.getByRole('button', { name: 'Abmelden' }).scrollIntoViewIfNeeded();
  await tab('Verwaltung');
  await expect(page.getByRole('heading', { name: 'Produkte verwalten' })).toBeInViewport();
  await page.getByRole('button', { name: /^Geräteton/ }).click();
  await look(page, 'tones');
  await dialog('Gerätetöne').getByRole('button', { name: 'Duo', exact: true }).click();
  await expect(page.getByRole('button', { name: 'Geräteton… (Duo)' })).toHaveAttribute('aria-pressed', 'true');
  await page.getByRole('switch', { name: 'Nachrichten' }).click();
  await expect(page.getByRole('navigation').getByRole('button', { name: 'Nachrichten' })).toBeHidden();
  await page.getByRole('button', { name: 'Menü-Reihenfolge' }).click();
  await dialog('Menü-Reihenfolge').getByRole('button', { name: 'Nach oben: Bestellungen' }).click();
  await look(page, 'order');
  await expect(page.getByRole('navigation').getByRole('button').first()).toHaveAccessibleName(/^Bestellungen/);
  await dialog('Menü-Reihenfolge').getByRole('button', { name: 'Schliessen' }).click();

  await tab('Drucker');
  await page.getByLabel('Bon-Kopfzeile').fill('Von Sandra');

  await page.getByRole('button', { name: 'Benutzer wechseln' }).click();
  await page.getByRole('button', { name: 'Aylin Demir' }).click();
  await typePin(page, '3333');
  await expect(page.getByText('Nur der Inhaber kann die Ansicht umschalten.')).toBeVisible();
  await look(page, 'staff');
  await expect(business).toBeHidden();
  await expect(page.getByRole('button', { name: 'Owner-Panel öffnen' })).toBeHidden();
  await expect(page.getByRole('button', { name: 'Änderungen speichern' })).toBeDisabled();
  await tab('Verbindungen');
  await expect(page.getByText('Nur für Inhaber sichtbar.')).toHaveCount(2);
  await tab('Verwaltung');
  await expect(page.getByRole('region', { name: 'Töne' })).toBeVisible();
  await look(page, 'staff-management');
  await expect(page.getByRole('region', { name: 'Aktionen' })).toBeHidden();
});

test('a menu with holes keeps nobody from selling, nor from making a promotion', async ({ page }) => {
  await page.route('**/service/pos/menu*', async (route) => {
    const response = await route.fetch();
    const [first, second, ...others] = await response.json();
    const holed = [null, { ...first, products: null }, { ...second, products: [null, ...second.products] }, ...others];
    await route.fulfill({ response, json: holed });
  });
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await page.getByRole('button', { name: 'Einstellungen' }).click();
  await page.getByRole('tab', { name: 'Verwaltung' }).click();
  await page.getByRole('region', { name: 'Aktionen' }).getByRole('button').click();
  await page.getByRole('button', { name: 'Neue Aktion' }).click();
  const goods = page.getByRole('group', { name: 'Gilt für' });
  await goods.getByRole('button', { name: 'Produkte', exact: true }).click();
  await expect(page.getByRole('dialog').getByText('Buttergipfel')).toBeVisible();
});
