/*
 * Takes customer cards through what a guest can do with them: pay in and spend a balance, run up a
 * bill, top up a card that is closed meanwhile, and collect stamps. signIn comes first in every
 * test, because it also switches on the shop's features for these screens. Where a card has to be
 * read, the test waits until the reader is ready and then holds the card to it. The results are
 * checked in the shop's records, such as accounts, tabs and the cash book.
 */
import { expect, type Page } from '@playwright/test';
import { holdToReader } from '../demo/guests/cardDesk.ts';
import type { Shop } from '../demo/shop.ts';
import { test, typeByHand, typePin } from './shop.ts';

test.use({ withMakersModules: true });

/**
 * The same card is used for issuing and for paying, so the register has to recognise it the second
 * time.
 */
const UID = '04A1B2C3D4E5F6';

/** Where stamps are given, each sale asks for them. */
async function signIn(page: Page, shop: Shop, stampCard = false): Promise<void> {
  // The features are set before the page is opened. Without stampCard, a sale goes straight on to
  // 'Fertig', which payInCash relies on.
  Object.assign(shop.features, { customerCardTab: true, customerCardBalance: true, stampCard });
  // A page that has already been opened is left as it is; a fresh one still shows about:blank.
  if (page.url() === 'about:blank') await page.goto('/');
  await page.getByRole('button', { name: 'Sandra Keller' }).click();
  await typePin(page, '1111');
}

const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name, exact: true }).click();

async function order(page: Page, category: string, dish: string): Promise<void> {
  await press(page, category);
  await press(page, new RegExp(`^${dish} CHF`));
}

/**
 * Expects the payment to be open already, and leaves the register ready for the next sale.
 */
async function payInCash(page: Page): Promise<void> {
  await press(page, 'Passend');
  await press(page, /Abschliessen$/);
  await press(page, 'Fertig');
}

async function look(page: Page, name: string): Promise<void> {
  if (process.env.SHOTS)
    await page.screenshot({ path: `${process.env.SHOTS}/cards-${name}-${page.viewportSize()?.width}.png` });
}

/** Holds a card to the reader once the register waits for it. */
async function holdCard(page: Page, shop: Shop, uid = UID): Promise<void> {
  await expect(page.getByText('Karte an die Kasse halten …')).toBeVisible();
  // The prompt alone isn't enough: the card is held only when the reader is waiting too, or it
  // would come too early.
  await expect.poll(() => shop.uidReader.waiting !== undefined).toBe(true);
  holdToReader(shop, uid);
}

test('a guest pays in on a card, eats from it, and gets the rest back', { tag: '@sizes' }, async ({ page, shop }) => {
  test.slow(); // two sales and a payout
  const books = shop.service.shop;
  await signIn(page, books);
  await press(page, 'Kundenkarten');
  await page.getByRole('tab', { name: 'Karten mit Guthaben' }).click();
  await look(page, 'balance');
  await press(page, 'Karte mit Guthaben ausgeben');
  await look(page, 'scan');
  await holdCard(page, books);
  await page.getByLabel('Vorname').fill('Anna');
  await page.getByLabel('Nachname').fill('Muster');
  await look(page, 'issue');
  await press(page, 'Karte aktivieren');
  await press(page, 'Aufladen');
  await press(page, '50');
  await look(page, 'topup');
  await press(page, 'Bestätigen');
  await expect(page.getByText('Aufladung CHF 50.00 im Warenkorb – jetzt kassieren')).toBeVisible();
  // Confirming the top-up has merely put it into the cart. The card gets its balance through this
  // sale, and the meal after it depends on that.
  await press(page, /^Kassieren CHF 50.00/);
  await payInCash(page);

  await order(page, 'Warme Küche', 'Käsewähe');
  await press(page, /^Kassieren CHF/);
  await press(page, 'Kundenkarte');
  await holdCard(page, books);
  await press(page, /abbuchen$/);
  await press(page, 'Fertig');

  await press(page, 'Kundenkarten');
  await page.getByRole('tab', { name: 'Karten mit Guthaben' }).click();
  await press(page, /Anna Muster/);
  await look(page, 'account');
  // This is the shop's own record and not a snapshot: its balance is read here after the meal, and
  // once more after the payout.
  const card = books.cardAccounts.find(({ cardUid }) => cardUid === UID);
  // The rest is fixed as text before the payout changes the balance. 3550 cents, for example,
  // would become '35.50'.
  const rest = ((card?.balanceCents ?? 0) / 100).toFixed(2);
  await press(page, 'Auszahlen');
  await typeByHand(page, rest);
  // Moves the input from the amount to the PIN, so the digits that follow don't end up in the
  // amount.
  await page.getByLabel('PIN (Sandra Keller)').click();
  await typePin(page, '1111');
  await look(page, 'payout');
  await press(page, 'Bestätigen');
  await expect(page.getByText(`CHF ${rest} bar ausbezahlt`)).toBeVisible();
  // Money paid out is negative in the cash book. Rounding is needed because a product such as 1.1
  // * 100 isn't exactly 110 in floating point.
  expect([card?.balanceCents, books.cashBook.at(-1)?.amountCents]).toEqual([0, -Math.round(Number(rest) * 100)]);
});

test('a guest runs up a bill on a card and pays it in the end', { tag: '@sizes' }, async ({ page, shop }) => {
  test.slow(); // three visits to the counter
  const books = shop.service.shop;
  const { kitchenPrinter } = shop.service;
  await signIn(page, books);
  await press(page, 'Kundenkarten');
  await press(page, 'Karte ausgeben');
  await holdCard(page, books);
  await page.getByLabel('Vorname').fill('Noah');
  await page.getByLabel('Nachname').fill('Wüthrich');
  await press(page, 'Karte aktivieren');
  await expect(page.getByText('Karte aktiviert: Noah Wüthrich')).toBeVisible();
  await press(page, 'Kasse');
  // One dish is for the kitchen and the other is not, which is why a single kitchen sheet is
  // expected further down.
  for (const [category, dish] of [
    ['Warme Küche', 'Käsewähe'],
    ['Heissgetränke', 'Espresso'],
  ] as const) {
    await order(page, category, dish);
    await press(page, /Auf Kundenkarte/);
    await expect.poll(() => books.uidReader.waiting !== undefined).toBe(true);
    holdToReader(books, UID);
    // The cart empties once the dish is on the card, and only then may the next one be ordered.
    await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
  }
  await press(page, 'Kundenkarten');
  await look(page, 'tabs');
  await press(page, /Noah Wüthrich/);
  await look(page, 'tab');
  await press(page, 'Abschreiben');
  await look(page, 'writeoff');
  // The write-off is opened and cancelled, so the bill must still be open for the payment below.
  await press(page, 'Abbrechen');
  const cooked = kitchenPrinter.sheets.length;
  expect(cooked).toBe(1);
  await page.getByRole('dialog').getByRole('button', { name: 'Abrechnen' }).click();
  await press(page, /^Kassieren CHF/);
  await payInCash(page);
  await expect.poll(() => books.cardTabs).toMatchObject([{ closed: true }]);
  // Settling puts the dishes into a sale again, but they have been cooked already: no new sheet
  // may reach the kitchen.
  expect(kitchenPrinter.sheets.length).toBe(cooked);
});

test('what was paid for a card that has been closed meanwhile goes back to the guest', async ({
  page,
  secondPage,
  shop,
}) => {
  test.slow(); // at two registers
  const books = shop.service.shop;
  const openCard = async (register: Page) => {
    await press(register, 'Kundenkarten');
    await register.getByRole('tab', { name: 'Karten mit Guthaben' }).click();
    await press(register, /Luca Ferrari/);
  };
  await signIn(page, books);
  await openCard(page);
  await press(page, 'Aufladen');
  const amount = page.getByRole('dialog').getByRole('textbox').first();
  await amount.fill("1'250");
  // The field drops the apostrophe that separates the thousands. The button '20' then replaces
  // this amount, as the CHF 20.00 to be paid shows.
  await expect(amount).toHaveValue('1250');
  await press(page, '20');
  await press(page, 'Bestätigen');
  // The top-up now lies unpaid in the first register's cart while the second register closes the
  // same card.
  await signIn(secondPage, books);
  await openCard(secondPage);
  await press(secondPage, 'Karte schliessen');
  await typePin(secondPage, '1111');
  await press(secondPage, 'Bestätigen');
  // The first register may take the money only after the shop has recorded the closing, or the two
  // steps could overtake each other.
  await expect.poll(() => books.cardAccounts.find(({ lastName }) => lastName === 'Ferrari')?.closed).toBe(true);

  await press(page, /^Kassieren CHF 20.00/);
  await press(page, 'Passend');
  await press(page, /Abschliessen$/);
  // The payment itself goes through. The cashier is told that the card didn't get the money, which
  // is the reason for the refund that follows.
  await expect(page.getByText(/NICHT auf der Karte gutgeschrieben/)).toBeVisible();
  await press(page, 'OK');
  await press(page, 'Fertig');
  await press(page, /^Bons/);
  await page.getByRole('tab', { name: 'Abgeschlossen' }).click();
  await page.getByRole('button', { name: 'Retoure', exact: true }).first().click(); // the newest receipt
  await look(page, 'refund');
  await page.getByRole('textbox', { name: /^Grund/ }).fill('Karte geschlossen');
  await press(page, 'Retoure buchen');
  // The CHF 20.00 leave the cash register again, as -2000 cents.
  await expect.poll(() => books.cashBook.at(-1)?.amountCents).toBe(-2000);
});

test('a regular gets stamps and the reward of a full card', async ({ page, shop }) => {
  const books = shop.service.shop;
  // Skips the first regular and keeps the second one's record, so the last check sees the counts
  // after the change.
  const [, marco] = books.loyalCustomers;
  await signIn(page, books, true);
  await press(page, 'Stempelkarte');
  await page.getByRole('textbox', { name: 'E-Mail des Kunden' }).fill('marco.rossi@example.ch');
  await press(page, 'Bestätigen');
  // One stamp is the starting point; this press makes it two, as the message below confirms.
  await press(page, '+ 1');
  await press(page, 'Stempeln');
  await expect(page.getByText('2 Stempel hinzugefügt')).toBeVisible();
  await look(page, 'stamps');
  await press(page, 'Belohnung einlösen');
  await expect(page.getByText('Belohnung eingelöst!')).toBeVisible();
  // Both are totals after the two stamps and the reward, so they also depend on the counts this
  // regular starts with in the shop's data.
  expect(marco).toMatchObject({ stamps: 14, redeemed: 1 });
});
