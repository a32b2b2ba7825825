/*
 * Takes the register through a run of incoming phone calls: three sources are switched on in the
 * settings, each of them rings, and the card that appears leads to an order or a new customer. The
 * helpers put a fake serial port into the page, open the settings and complete a cash sale, and
 * the single test chains them. Its steps build on one another, as the customer saved during the
 * second call is looked up again after the reload. The checks compare the screen with the
 * service's own orders, contacts and printed sheets.
 */
import { expect as hastily, type Page } from '@playwright/test';
import { serialPorts } from '../fixtures/serialPorts.ts';
import type { OpenShop } from './openShop.ts';
import { test, typeByHand, typePin } from './shop.ts';

const expect = hastily.configure({ timeout: 20_000 });

const picture = async (page: Page, name: string) => {
  const { SHOTS } = process.env;
  // The viewport width is part of the file name, so runs at different sizes don't overwrite each
  // other's pictures.
  if (SHOTS) await page.screenshot({ path: `${SHOTS}/callers-${name}-${page.viewportSize()?.width}.png` });
};

/** Nobody can use the browser's chooser here: the page gets a port that leads to the shop's modem. */
async function plugInModem(page: Page, { modem }: OpenShop['service']): Promise<void> {
  modem.ringEveryMs = 1000;
  // This and the init script must come before the first navigation. Both stay in force for later
  // loads too, so the port is there again after the reload near the end.
  await page.exposeFunction('toModem', (text: string) => modem.receive(text));
  await page.addInitScript(`{
    globalThis.modemPort = (${serialPorts})((text) => globalThis.toModem(text));
    Object.defineProperty(navigator, 'serial', { value: globalThis.modemPort.serial });
  }`);
  // The way back, from modem to page. JSON.stringify turns the text into a valid literal, so
  // quotes and line breaks in it can't break the evaluated script.
  modem.onText = (text) => void page.evaluate(`globalThis.modemPort.say(${JSON.stringify(text)})`);
}

async function openSettings(page: Page): Promise<void> {
  // Loads the page, so whatever has to be in it from the start must be prepared before this call.
  await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
  await page.getByRole('button', { name: 'Einstellungen' }).click();
  await page.getByRole('tab', { name: 'Anrufe' }).click();
}

/** Sells a coffee to whoever is on the cart, and gives the receipt. */
async function sell(page: Page): Promise<void> {
  await page.getByRole('button', { name: /^Espresso CHF/ }).click();
  await page.getByRole('button', { name: /^Kassieren CHF/ }).click();
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await payment.getByRole('button', { name: 'Passend' }).click();
  await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  // The question about stamps stands between payment and receipt, and has to be answered before
  // the receipt's buttons are used.
  await page.getByRole('button', { name: 'Ohne Stempel weiter' }).click();
  const options = page.getByRole('complementary', { name: 'Kassenbon' });
  await options.getByRole('button', { name: 'Drucken' }).click();
  await options.getByRole('button', { name: 'Fertig' }).click();
}

test('whoever calls is on the screen before anybody picks up, and orders', async ({ page, shop }) => {
  // Triples the time limit, as one test covers all the sources, two sales and a reload.
  test.slow();
  const { shop: books, router, adapter, modem, printer } = shop.service;
  await plugInModem(page, shop.service);
  await openSettings(page);
  const card = page.getByRole('region', { name: 'Eingehender Anruf' });
  const source = (name: string) => page.getByRole('region', { name });

  const landline = source('Festnetz (Router)');
  await landline.getByRole('textbox').fill(router.address);
  await landline.getByRole('switch').click();
  await expect(landline).toContainText('Verbunden — wartet auf Anrufe');
  await source('Festnetz-Adapter (Grandstream)').getByRole('switch').click();
  await source('USB-Modem (Festnetz)').getByRole('switch').click();
  await expect(source('USB-Modem (Festnetz)')).toContainText('Bereit — wartet auf Anrufe · Bell 202');
  await picture(page, 'sources');

  router.ring('0795552114');
  await expect(card).toContainText('Nina Baumann');
  await expect(card).toContainText('Butterzopf');
  await picture(page, 'contact');
  await card.getByRole('button', { name: 'Bestellung starten' }).click();
  await picture(page, 'choice');
  await card.getByRole('button', { name: 'Lieferung' }).click();
  await expect(page.getByText('Marktgasse 14, 8400 Winterthur')).toBeVisible();
  await sell(page);
  // The sheet arrives some time after the button is pressed, so the printer is polled until its
  // latest sheet carries the name.
  await expect.poll(() => printer.sheets.at(-1)?.lines.join('\n')).toContain('Nina Baumann');
  expect(books.orders.at(-1)).toMatchObject({
    customerName: 'Nina Baumann',
    posContactId: 'kontakt-baumann',
    fulfillmentType: 'DELIVERY',
  });

  // The result of the ring isn't awaited, because the card has to be checked and used while the
  // call may still be going on.
  void adapter.ring('0525557031');
  await expect(card).toContainText('Unbekannter Anrufer');
  await picture(page, 'unknown');
  await card.getByRole('button', { name: 'Als Kunde erfassen' }).click();
  const form = page.getByRole('dialog', { name: 'Als Kunde erfassen' });
  // typeByHand gets the page but no field, so the field must have the focus first.
  await form.getByLabel('Nachname').click();
  await typeByHand(page, 'Huber');
  await form.getByLabel('Ort').fill('Seuzach');
  await picture(page, 'form');
  // The second click of the pair must not save the customer twice; the list of saved contacts
  // below shows whether it did.
  await form.getByRole('button', { name: 'Speichern' }).dblclick();
  await expect(card).toContainText('Huber');
  await card.getByRole('button', { name: 'Bestellung starten' }).click();
  await card.getByRole('button', { name: 'Mitnehmen' }).click();
  await sell(page);
  const saved = books.contacts.filter(({ lastName }) => lastName === 'Huber');
  // Matching against an array also compares its length, so a second contact of this name would
  // fail here.
  expect(saved).toMatchObject([{ phone: '0525557031', city: 'Seuzach' }]);
  expect(books.orders.at(-1)).toMatchObject({ customerName: 'Huber', posContactId: saved[0]?.id });

  // The modem was ready for Bell 202 until now. With the line changed, the first call arrives
  // without a number, and the second one is read as ETSI V.23 and finds its contact.
  modem.line = 'etsi';
  await page.getByRole('button', { name: 'Einstellungen' }).click();
  await page.getByRole('tab', { name: 'Anrufe' }).click();
  modem.ring('0765558002');
  // Lets the phone ring for longer than the 1000 ms set in plugInModem before the caller gives up.
  await page.waitForTimeout(1500);
  modem.hangUp();
  await expect(source('USB-Modem (Festnetz)')).toContainText('Letzter Anruf kam ohne Nummer');
  await picture(page, 'retrying');
  modem.ring('0765558002');
  await expect(card).toContainText('Marco Rossi');
  await expect(source('USB-Modem (Festnetz)')).toContainText('ETSI V.23 (erkannt)');
  modem.hangUp();
  await picture(page, 'follower');

  // The next morning the register listens again by itself, and who has called is in the list.
  await page.reload();
  await page.getByRole('button', { name: 'Anrufe', exact: true }).click();
  await expect(page.getByRole('listitem').filter({ hasText: 'Unbekannter Anrufer' })).toContainText('0525557031');
  await picture(page, 'list');
  // The row was written when the caller was still unknown, yet opening it finds the customer saved
  // since then.
  await page.getByRole('button', { name: /^0525557031/ }).click();
  await expect(card).toContainText('Huber');
  // After the reload the page has to connect to the router again. Ringing before it listens would
  // reach nobody.
  await expect.poll(router.listeners).toBe(1);
  router.ring('0785556390');
  await expect(card).toContainText('Claudia Steiner');
});
