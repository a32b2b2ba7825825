/*
 * Sets up a card terminal the way an owner would: its address is typed into the settings and
 * saved, its status is asked for, and its provider is made the active one. The single test then
 * sells an espresso, which shows that the saved settings reach the payment. Along the way it
 * checks a double tap on the save button, and takes pictures if a folder for them is given.
 */
import { expect, type Page } from '@playwright/test';
import { NEXI_ADDRESS } from '../demo/terminals/nexiSockets.ts';
import { expectSold } from './counter.ts';
import { test, typePin } from './shop.ts';

const look = async (page: Page, name: string): Promise<void> => {
  const { SHOTS } = process.env;
  if (SHOTS) await page.screenshot({ path: `${SHOTS}/connections-${name}-${page.viewportSize()?.width}.png` });
};

test('the owner enters the card terminal, asks whether it is there, and is paid on it @sizes', async ({
  page,
  shop,
}) => {
  const { terminals, orders } = shop.service.shop;
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();
  await page.goto('/');
  await press('Sandra Keller');
  await typePin(page, '1111');
  await press('Einstellungen');
  await page.getByRole('tab', { name: 'Verbindungen' }).click();
  const cards = page.getByRole('region', { name: 'Karten-Anbieter (Kasse)' });
  await expect(cards.getByRole('tab', { name: 'Worldline' })).toHaveAttribute('aria-selected', 'true');
  await look(page, 'worldline');
  await cards.getByRole('tab', { name: 'SumUp' }).click();
  await look(page, 'sumup');
  await cards.getByRole('tab', { name: 'Nexi' }).click();
  // No address has been entered yet, so the answer is a dialog that must be confirmed. After
  // saving, the same button gives a status line.
  await press('Status');
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
  await cards.getByLabel('Terminal-IP').fill(NEXI_ADDRESS);
  await look(page, 'typing');
  await page.getByLabel('IP-Adresse').click();
  await look(page, 'typing-recycler');
  // Somebody taps twice while the keypad is open: where the button was, another one is since.
  const save = page.getByRole('button', { name: 'Änderungen speichern' });
  const { width = 0 } = (await save.boundingBox()) ?? {};
  // The position counts from the button's top left corner: at a width of 200, x is 195, five
  // pixels inside the right edge.
  await save.dblclick({ position: { x: width - 5, y: 20 } });
  await expect(page.getByText('Alle Änderungen gespeichert')).toBeVisible();
  // The second tap must not have opened another tab or window.
  expect(page.context().pages()).toHaveLength(1);
  await press('Status');
  await expect(cards.getByRole('status')).toContainText('✓ Terminal erreichbar');
  await press('Als aktiven Anbieter verwenden: Nexi');
  await expect(cards).toContainText('Dieser Anbieter wird für Kartenzahlungen verwendet.');
  await look(page, 'nexi');
  await cards.getByRole('button', { name: 'Protokoll löschen' }).scrollIntoViewIfNeeded();
  await look(page, 'log');

  // The guest is queued before the sale, so the charge finds a card as soon as it reaches the
  // terminal.
  terminals.nexi.reader.guests.push({ card: 'visa' });
  await press('Kasse');
  await press(/^Espresso CHF/);
  await press(/^Kassieren CHF/);
  await press('Karte');
  await expectSold(page);
  expect(orders.at(-1)?.payments).toMatchObject([{ amountCents: 450, cardBrand: 'visa' }]);
});
