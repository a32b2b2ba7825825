import { expect, type Page } from '@playwright/test';
import type { OpenShop } from './openShop.ts';
import { scan, test, typeByHand, typePin } from './shop.ts';

const snap = async (page: Page, name: string) => {
  const { SHOTS } = process.env;
  if (SHOTS) await page.screenshot({ path: `${SHOTS}/voucher-${name}-${page.viewportSize()?.width}.png` });
};

async function openAction(page: Page, name: string): Promise<void> {
  await page.getByRole('button', { name: 'Aktionen' }).click();
  await page.getByRole('button', { name, exact: true }).click();
}

/** Pays what is in the cart in cash, if it costs anything, and gives no stamps. */
async function pay(page: Page): Promise<void> {
  await page.getByRole('button', { name: /^Kassieren CHF/ }).click();
  const dialog = page.getByRole('dialog', { name: 'Kassieren' });
  const isFree = await dialog.getByRole('button', { name: 'Abschliessen', exact: true }).isVisible();
  if (!isFree) await dialog.getByRole('button', { name: 'Passend' }).click();
  await dialog.getByRole('button', { name: /Abschliessen$/ }).click();
  await page.getByRole('button', { name: 'Ohne Stempel weiter' }).click();
}

/** Sandra, who owns the shop, stands at the register. */
async function signIn(page: Page): Promise<void> {
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
}

const codeOnPaper = ({ service: { printer } }: OpenShop, start: string): string =>
  printer.sheets.flatMap(({ lines }) => lines).find((line) => line.startsWith(start)) ?? '';

test('a gift card for 50 francs pays 30, and 20 are left on it', { tag: '@sizes' }, async ({ page, shop }) => {
  await signIn(page);
  await openAction(page, 'Gutschein erstellen');
  const selling = page.getByRole('dialog', { name: 'Gutschein erstellen' });
  await selling.getByRole('button', { name: 'Geschenkkarte verkaufen' }).click();
  for (const key of '50') await selling.getByRole('button', { name: key, exact: true }).click();
  await snap(page, 'giftcard');
  await selling.getByRole('button', { name: 'In den Warenkorb & kassieren' }).click();
  await pay(page);
  await expect.poll(() => codeOnPaper(shop, 'GS-')).toHaveLength(11);
  await page.getByRole('button', { name: 'Fertig' }).click();

  await page.getByRole('button', { name: /^Geschenke/ }).click();
  await page.getByRole('button', { name: /^Geschenkkorb/ }).click();
  await typeByHand(page, '30');
  await page.getByRole('button', { name: 'In den Warenkorb' }).click();
  await openAction(page, 'Gutschein');
  await scan(page, codeOnPaper(shop, 'GS-'));
  await page.getByRole('button', { name: 'Übernehmen' }).click();
  await pay(page);
  await page.getByRole('button', { name: 'Drucken' }).click();
  await expect
    .poll(() => shop.service.printer.sheets.at(-1)?.lines.join())
    .toMatch(/Gutschein-Restguthaben:? +CHF 20\.00/);
});

test('when a voucher is refused at the till, the guest has another one', async ({ page, shop }) => {
  const { vouchers, orders } = shop.service.shop;
  await signIn(page);
  await openAction(page, 'Gutschein erstellen');
  await scan(page, '2100000002030'); // a roll, which must not get into the cart beneath
  await page.getByRole('dialog').getByRole('button', { name: 'Abbrechen' }).click();
  await expect(page.getByRole('button', { name: /^Kassieren CHF/ })).toBeHidden();
  await page.getByRole('button', { name: /^Espresso CHF/ }).click();
  await page.getByRole('button', { name: /^Kassieren CHF/ }).click();
  const dialog = page.getByRole('dialog', { name: 'Kassieren' });
  const redeem = async (code: string) => {
    await dialog.getByRole('button', { name: 'Gutschein scannen' }).click();
    await scan(page, code);
    await page.getByRole('button', { name: 'Übernehmen' }).click();
  };
  await redeem('GS-K7M2XQ94');
  for (const voucher of vouchers) if (voucher.code === 'GS-K7M2XQ94') voucher.remainingCents = 0;
  await dialog.getByRole('button', { name: /Abschliessen$/ }).click();
  await expect(dialog.getByText('Gutschein-Guthaben reicht nicht')).toBeVisible();
  await redeem('SOMMER10');
  await page.getByRole('button', { name: 'Ersetzen' }).click();
  await dialog.getByRole('button', { name: 'Passend' }).click();
  await dialog.getByRole('button', { name: /Abschliessen$/ }).click();
  await expect.poll(() => orders.at(-1)?.couponCode).toBe('SOMMER10');
});

test('a punch card is sold, and a double tap stamps it once', async ({ page, shop }) => {
  await signIn(page);
  await openAction(page, 'Mehrfachkarte verkaufen');
  const selling = page.getByRole('dialog', { name: 'Mehrfachkarte verkaufen' });
  await typeByHand(page, '10 Kaffee');
  await selling.getByRole('button', { name: 'Eigene Anzahl' }).click();
  for (const key of '12') await selling.getByRole('button', { name: key, exact: true }).click();
  await selling.getByRole('textbox', { name: /^Preis/ }).click();
  for (const key of '45') await selling.getByRole('button', { name: key, exact: true }).click();
  await snap(page, 'punchcard');
  await selling.getByRole('button', { name: 'In den Warenkorb' }).click();
  await pay(page);
  await expect.poll(() => codeOnPaper(shop, 'PC-')).toHaveLength(9);
  await page.getByRole('button', { name: 'Fertig' }).click();

  await openAction(page, 'Mehrfachkarte abstempeln');
  await scan(page, codeOnPaper(shop, 'PC-'));
  const stamping = page.getByRole('dialog', { name: 'Mehrfachkarte abstempeln' });
  await stamping.getByRole('button', { name: 'Abstempeln' }).dblclick();
  await expect(stamping.getByText('Abgestempelt — noch 11 von 12')).toBeVisible();
  await snap(page, 'stamped');
  expect(shop.service.shop.punchCards).toMatchObject([{ usedCount: 1 }]);

  // The next guest holds out a card while the last one still shows.
  const card = { label: 'Gipfeli', customerName: null, phone: null, totalUses: 5, usedCount: 0, priceCents: 900 };
  shop.service.shop.punchCards.push({ ...card, id: 'next', code: 'PC-NEXT23', status: 'ACTIVE', uses: {} });
  await scan(page, 'PC-NEXT23');
  await expect(stamping.getByText('Gipfeli')).toBeVisible();
  await stamping.getByRole('button', { name: 'Abstempeln' }).click();
  await expect(stamping.getByText('Abgestempelt — noch 4 von 5')).toBeVisible();
});
