/*
 * Checks that the till tells a scanner from a person typing, and that a touch does nothing beyond
 * what it was meant for. Scanned codes are sent as key strokes while various fields and dialogs
 * are open; the tests then look at whether the goods, the customer or the serial number arrived
 * and the field kept its own text. The last group runs with touch switched on and uses the keypad
 * on the screen.
 */
import { expect, type Page } from '@playwright/test';
import { scan, test, typeByHand, typePin } from './shop.ts';

/**
 * Thirteen digits, which is what the split scans below count on: a pause after 10 leaves three,
 * after 11 two.
 */
const MUG = '2100000005017';

async function signIn(page: Page): Promise<void> {
  await page.goto('/');
  await press(page, /^Sandra Keller/);
  await typePin(page, '1111');
  // The till is up from here on. Keys sent earlier could still land on the sign-in screen.
  await expect(page.getByRole('button', { name: 'PAUSE' })).toBeVisible();
}

/**
 * A string has to be the whole name and a pattern may match part of it. Should several buttons
 * fit, the click fails instead of picking one.
 */
const press = (page: Page, name: string | RegExp) =>
  page.getByRole('button', { name, exact: typeof name === 'string' }).click();

const cart = (page: Page) => page.getByRole('complementary', { name: 'Warenkorb' });
/**
 * Counts lines in the cart, not pieces.
 */
const mugs = (page: Page) => cart(page).getByRole('listitem').filter({ hasText: 'Keramiktasse' });

test('a scan into an open field is sold, and neither typed nor confirmed there', async ({ page }) => {
  await signIn(page);
  await press(page, 'Käse & Feinkost');
  await press(page, /^Bergkäse/);
  const quantity = page.getByLabel('Menge (kg)');
  await scan(page, MUG);
  await expect(mugs(page)).toHaveCount(1);
  // Still empty and still open: neither the digits nor the closing Enter of the scan reached the
  // field. The same Enter typed by hand does confirm it, as the next lines show.
  await expect(quantity).toHaveValue('');
  await typeByHand(page, '0,5');
  await page.keyboard.press('Enter');
  await expect(quantity).toBeHidden();

  await press(page, 'Aktionen');
  await press(page, 'Trinkgeld');
  await typeByHand(page, '2');
  await scan(page, MUG);
  await expect(page.getByLabel('Betrag (CHF)')).toHaveValue('2');
  await scan(page, MUG, 10); // three keys and Enter after a pause
  await expect(page.getByLabel('Betrag (CHF)')).toHaveValue('2');
  await page.keyboard.press('Escape');

  await press(page, 'Produkt suchen');
  const search = page.getByRole('textbox', { name: 'Produkt suchen' });
  await typeByHand(page, 'brot');
  await scan(page, MUG);
  await expect(search).toHaveValue('brot');
  await scan(page, MUG, 11); // two keys and Enter after a pause
  await expect(search).toHaveValue('brot');
  await page.keyboard.press('Escape');

  // Where no goods are taken, the code goes nowhere and staff hear of it; a name keeps it without going on.
  await press(page, 'Diverses');
  await typeByHand(page, 'Karte');
  await page.keyboard.press('Enter');
  const amount = page.getByLabel('Betrag (CHF)');
  // The apostrophe and the space are dropped and the comma stays, so the field reads 1250,5 and
  // the cart CHF 1250.50.
  await typeByHand(page, "1'2 50,5");
  await scan(page, MUG);
  await expect(page.getByText('Keramiktasse wurde nicht erfasst.')).toBeVisible();
  await expect(amount).toHaveValue('1250,5');
  await page.keyboard.press('Enter');
  await expect(cart(page)).toContainText('CHF 1250.50');
  await expect(mugs(page)).toContainText('3');
});

test('a dialog that opens in the middle of a scan has none of its code in the field', async ({ page }) => {
  await signIn(page);
  await press(page, 'Käse & Feinkost');
  for (const [button, field] of [
    [/^Bergkäse/, 'Menge (kg)'],
    ['Produkt suchen', 'Produkt suchen'],
  ] as const) {
    const opener = page.getByRole('button', { name: button });
    // The release of the first key clicks the button, so the dialog opens while the rest of the
    // code is still on its way. With once, the later keys do not click again.
    await opener.evaluate((key: HTMLElement) => addEventListener('keyup', () => key.click(), { once: true }));
    await scan(page, MUG, 1);
    await expect(page.getByRole('textbox', { name: field })).toHaveValue('');
    await page.keyboard.press('Escape');
  }
});

test('a customer shows the code: each field finds the number in it, and the stamps come once', async ({
  page,
  shop,
}) => {
  const [nina, marco] = shop.service.shop.loyalCustomers;
  if (!nina || !marco) throw new Error('nobody');
  // The customer's number sits in the middle of a longer address, so a field has to pick it out
  // and cannot take the scan as it is.
  const codeOf = ({ number }: typeof nina) => `https://velnora.example/friend/${number}?from=app`;
  await signIn(page);
  await press(page, /^Espresso CHF/);
  const customer = page.getByRole('textbox', { name: 'Kunde (E-Mail oder ID)' });
  await customer.click();
  await scan(page, codeOf(nina));
  await expect(customer).toHaveValue(nina.email);
  await scan(page, MUG);
  await expect(mugs(page)).toHaveCount(1);
  // The mug went into the cart and did not overwrite the customer, although the cursor was in that
  // field.
  await expect(customer).toHaveValue(nina.email);

  await press(page, 'Aktionen');
  await expect(page.getByText('Stempel: 7/10')).toBeVisible();
  await press(page, 'Kunde suchen');
  await scan(page, codeOf(marco));
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(customer).toHaveValue(marco.email);
  // The 7/10 belonged to Nina. It has to go when Marco takes her place, or her stamps would show
  // under his name.
  await expect(page.getByText('Stempel: 7/10')).toBeHidden();

  await customer.fill('999');
  // fill leaves the cursor in the field, so Enter goes there.
  await page.keyboard.press('Enter');
  await expect(page.getByText('Kunde #999 nicht gefunden')).toBeVisible();
  // Copies the number now, because marco is the shop's own record and changes when the stamp is
  // given.
  const { stamps } = marco;
  await press(page, /^Kassieren CHF/);
  await press(page, /V-Points/);
  const points = page.getByRole('dialog', { name: 'V-Points' });
  await scan(page, codeOf(nina));
  await expect(points.getByText(`(#${nina.number})`)).toBeVisible();
  await page.keyboard.press('Escape');
  await scan(page, MUG);
  await expect(mugs(page)).toHaveCount(1);
  await press(page, 'Passend');
  await press(page, 'Bargeld - Abschliessen');
  const prompt = page.getByRole('complementary', { name: 'Stempel geben?' });
  await expect(prompt).toBeVisible();
  // The scan that follows must work without the cursor being in the prompt.
  await expect(prompt.getByRole('textbox')).not.toBeFocused();
  await scan(page, codeOf(marco));
  // The same code a second time, as when a card is held out too long. The count below may rise by
  // one and not by two.
  await scan(page, codeOf(marco));
  // Has to come before the stamps are read, since that check does not retry.
  await expect(prompt).toBeHidden();
  expect(marco.stamps).toBe(stamps + 1);
  await press(page, 'Fertig');
  await expect(customer).toHaveValue('');
});

test('a serial number can be scanned at any time', async ({ page }) => {
  await signIn(page);
  await press(page, 'Geschenke');
  await press(page, /^Espressomaschine/);
  const serial = page.getByLabel('Seriennummer');
  await expect(serial).toBeFocused();
  // Choosing a discount takes the staff away from the serial number, and the scan must still find
  // its field. Unlike the code of a product, this one is meant to be written there.
  await press(page, '% Rabatt');
  await press(page, '10%');
  await scan(page, 'SN-4711');
  await expect(serial).toHaveValue('SN-4711');
  await press(page, /^Hinzufügen/);
  await expect(cart(page)).toContainText('Espressomaschine');
});

test.describe('a terminal without a keyboard', () => {
  // Playwright refuses tap unless the context has touch.
  test.use({ hasTouch: true });

  test('a double tap on a product that is weighed types nothing on the keypad that opens under the finger', async ({
    page,
    shop,
  }) => {
    const { products = [] } = shop.service.shop.menu.find(({ name }) => name === 'Käse & Feinkost') ?? {};
    // The inner splice runs first and takes the first product out; the outer one puts it back at
    // index 4. A, B, C, D, E, F becomes B, C, D, E, A, F.
    products.splice(4, 0, ...products.splice(0, 1)); // at the end of its row
    await signIn(page);
    await press(page, 'Käse & Feinkost');
    const cheese = page.getByRole('button', { name: /^Bergkäse/ });
    // Measured before the dialog opens, because both double taps aim at this same spot and the
    // product may be covered by then.
    const { x = 0, y = 0, width = 0 } = (await cheese.boundingBox()) ?? {};
    const quantity = page.getByLabel('Menge (kg)');
    await page.mouse.dblclick(x + width - 45, y + 100, { delay: 50 }); // many a touch screen passes for a mouse
    await expect(quantity).toBeFocused();
    await expect(quantity).toHaveValue('');
    await page.keyboard.press('Escape');
    await expect(quantity).toBeHidden();
    // The same double tap again, now as real touches. One of them opens the dialog and the other
    // must not type a digit.
    for (let taps = 0; taps < 2; taps++) await page.touchscreen.tap(x + width - 45, y + 100);
    await expect(quantity).toBeFocused();
    // A later tap that is meant does count, so the keypad is not deaf for good.
    await page.getByRole('button', { name: '5', exact: true }).tap();
    await expect(quantity).toHaveValue('5');
  });

  test('a finger that rests on the last digit of the PIN presses nothing that comes up beneath', async ({ page }) => {
    await page.goto('/');
    await page.getByRole('button', { name: /^Sandra Keller/ }).tap();
    const key = page.getByRole('button', { name: '1', exact: true });
    // Three of the four digits. The last one is sent by hand below, because tap would lift the
    // finger at once.
    for (const _ of '111') await key.tap();
    const { x = 0, y = 0 } = (await key.boundingBox()) ?? {};
    const screen = await page.context().newCDPSession(page);
    // Puts a finger down inside the key and keeps it there. This goes through the DevTools
    // protocol, which needs Chromium.
    await screen.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: x + 50, y: y + 30 }] });
    const espresso = page.getByRole('button', { name: /^Espresso CHF/ });
    await espresso.waitFor();
    // Lifted only when the products are on the screen, so the release happens above whatever has
    // come up beneath the finger.
    await screen.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
    await espresso.tap({ timeout: 5000 });
    // Exactly one espresso at 4.50. A product sold by the resting finger would have changed the
    // total.
    await expect(page.getByRole('button', { name: 'Kassieren CHF 4.50' })).toBeVisible();
  });

  test('sells by touch alone', async ({ page, shop }) => {
    const tap = (name: string | RegExp) => page.getByRole('button', { name, exact: typeof name === 'string' }).tap();
    const type = async (keys: string) => {
      for (const key of keys) await tap(key);
    };
    await page.goto('/');
    await tap(/^Sandra Keller/);
    await type('1111');
    await tap('Käse & Feinkost');
    await tap(/^Bergkäse/);
    await type('0.3477');
    // Takes off the last character alone: 0.3477 becomes 0.347.
    await tap('Löschen');
    await expect(page.getByLabel('Menge (kg)')).toHaveValue('0.347');
    await expect(page.getByLabel('Menge (kg)')).toBeFocused();
    await tap('In den Warenkorb');

    await tap('Aktionen');
    await tap('Manuelle Eingabe');
    await type('12.5');
    await tap(/^Reduziert/);
    // Tapping Reduziert in between must not cost the field its place: the 0 is added to 12.5 and
    // gives 12.50.
    await type('0');
    await expect(page.getByLabel('Betrag (CHF)')).toHaveValue('12.50');
    // The keypad leaves the field to the other keyboard, and what is about to be tapped stays where it is.
    const add = page.getByRole('button', { name: 'Hinzufügen & Kassieren' });
    await expect(add).toBeInViewport({ ratio: 1 });
    const place = await add.boundingBox();
    await page.getByLabel('Beschreibung').tap();
    // Waits until the keypad is gone, because only then could the button have moved.
    await expect(page.getByRole('button', { name: '5', exact: true })).toBeHidden();
    expect(await add.boundingBox()).toEqual(place);
    await add.tap();

    // The 12.50 entered by hand and 11.10 for 0.347 kg of cheese.
    await tap('Kassieren CHF 23.60');
    await type('50');
    await tap('Bargeld - Abschliessen');
    await tap('Ohne Stempel weiter');
    await tap('Fertig');
    await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
    expect(shop.service.shop.orders.at(-1)).toMatchObject({ totalCents: 2360 });
  });
});
