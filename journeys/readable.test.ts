/*
 * Walks through the register by the names on its buttons and hands whatever is open to
 * expectReadable. Dialogs go through look, which opens, checks and closes them; screens go through
 * screen, and states that are neither are reached with press and checked directly. The checks are
 * soft, so an unreadable text is reported without ending the walk, whereas a button that cannot be
 * found does end it. Within a test the order matters, because later steps use the cart, tab or
 * dialog that earlier ones left open.
 */
import { expect, type Page } from '@playwright/test';
import { orderArrives, orderCancelled } from '../demo/arrivals.ts';
import { changeTrade } from '../demo/changeTrade.ts';
import { press, signIn } from './counter.ts';
import { expectReadable } from './readable.ts';
import { test, typeByHand } from './shop.ts';

/* Each screen, dialog and paper once, on the smallest screen: a rule for one of them may crush another. */

test.beforeEach(async ({ page }) => {
  // Runs before the body of each test, so what a test changes in the service comes after the first
  // load of the page.
  await page.goto('/');
});

/**
 * Playwright treats the two roles as different, so a search for "dialog" alone would miss the
 * questions that are an alertdialog.
 */
const dialogs = (page: Page) => page.getByRole('dialog').or(page.getByRole('alertdialog'));

/** Presses the way to a dialog, and closes it once it was looked at. */
async function look(page: Page, ...way: (string | RegExp)[]): Promise<void> {
  // Counted before anything is pressed, because look may start inside a dialog. With the payment
  // open the count is 1, so nth(1) below is the dialog on top of it, and closing stops once 1 is
  // left. The count does not wait: whatever should be included has to be open already.
  const open = await dialogs(page).count();
  for (const key of way) await press(page, key);
  await dialogs(page).nth(open).waitFor();
  await expectReadable(page, way.join(', '));
  // Escape is repeated because a way may lead through several dialogs, such as "Aktionen" and then
  // "Rabatt". The 300 ms give each press time to take effect before the next; one press too many
  // would close the dialog underneath, and the count could not come back to its start.
  await expect(async () => {
    await page.keyboard.press('Escape');
    await expect(dialogs(page)).toHaveCount(open, { timeout: 300 });
  }).toPass();
}

/** Opens a screen and looks at it. */
async function screen(page: Page, name: RegExp): Promise<void> {
  // Several buttons may match the name, and a click on more than one match is an error in
  // Playwright, hence the first.
  await page.getByRole('navigation').first().getByRole('button', { name }).first().click();
  await expectReadable(page, String(name));
}

const tab = (page: Page, name: string) => page.getByRole('tab', { name, exact: true }).click();

test('selling', async ({ page }) => {
  await signIn(page);
  await look(page, /^Allergen-Info — Espresso$/);
  await look(page, 'Produkt suchen');
  await look(page, 'Diverses');
  await look(page, 'PAUSE');
  await look(page, 'Stempeluhr');
  await look(page, 'Tisch auswählen');
  await look(page, /^Cappuccino/);
  await press(page, /^Espresso/);
  await expectReadable(page, 'cart');
  await look(page, /^Menge 1/);
  // look closes all that it opened, the menu included, so each round starts again at "Aktionen".
  for (const action of [
    'Manuelle Eingabe',
    'Rabatt',
    'Gutschein',
    'Mehrfachkarte abstempeln',
    'Trinkgeld',
    'Firmenkunde',
    'Kunde suchen',
    'Gutschein erstellen',
    'Mehrfachkarte verkaufen',
    'Kiosk-Freigabe',
  ])
    await look(page, 'Aktionen', action);
  // The menu itself, which the rounds above merely passed through.
  await look(page, 'Aktionen');
  await press(page, 'Käse & Feinkost');
  await look(page, /^Bergkäse/);
  await press(page, 'Geschenke');
  await look(page, /^Geschenkkorb/);
});

test('paying and what follows', async ({ page }) => {
  await signIn(page);
  await press(page, /^Espresso/);
  await press(page, /^Kassieren CHF/);
  // Also gives the payment time to appear, so that the looks that follow count it as open and
  // leave it open.
  await expectReadable(page, 'payment');
  await look(page, 'Gutschein scannen');
  await look(page, 'Kundenkarte');
  await look(page, /V-Points/);
  await press(page, 'Bargeld');
  await press(page, 'Passend');
  await press(page, 'Bargeld - Abschliessen');
  await page.getByRole('button', { name: 'Ohne Stempel weiter' }).waitFor();
  await expectReadable(page, 'stamps');
  await press(page, 'Ohne Stempel weiter');
  // Both views are left by their own "Zurück", which brings back the choice that the next round
  // presses.
  for (const way of [/^QR/, /Per E-Mail senden/]) {
    await press(page, way);
    await expectReadable(page, String(way));
    await press(page, 'Zurück');
  }
});

test('tickets and receipts', async ({ page }) => {
  await signIn(page);
  await screen(page, /^Bons/);
  await look(page, 'Rechnung teilen');
  await look(page, 'Löschen');
  await tab(page, 'Abgeschlossen');
  await look(page, 'Ansehen');
  await look(page, 'Retoure');
  await look(page, 'Umtausch');
  await look(page, /^Tag wählen/);
});

// Reservations are moved in the service before signing in, one minute apart: the first is due in 1
// minute, the third in 3.
test('tables and reservations', async ({ page, shop }) => {
  // Whatever the time is, they are expected today.
  for (const [index, party] of shop.service.shop.reservations.entries()) party.at = Date.now() + (index + 1) * 60_000;
  await signIn(page);
  await screen(page, /^Tische/);
  // The space after the digit matters: /^5 / finds table 5 but would not find a table 50.
  await look(page, /^5 /);
  await look(page, 'Transferieren — Tisch 3');
  await look(page, 'Teilen — Tisch 3');
  await look(page, 'Tische übergeben');
  await look(page, /^1 /);
  await screen(page, /^Reservierungen/);
  await tab(page, 'Heute');
  await look(page, 'Tisch zuweisen');
  await look(page, 'Walk-in');
  await tab(page, 'Kommende');
  await look(page, 'Absagen');
});

test('orders and kitchen', async ({ page, shop }) => {
  await signIn(page);
  await screen(page, /^Bestellungen/);
  await look(page, /^Details /);
  await screen(page, /^Küche/);
  await look(page, /^Küchenbon erneut drucken/);
  const order = orderArrives(shop.service.shop, { paymentMethod: 'at_store' });
  // Looked up anew at each use, so the same locator serves both the incoming order and the
  // preparation time that follows it.
  const answer = page.getByRole('dialog').getByRole('button', { name: 'Annehmen' });
  await answer.waitFor();
  await expectReadable(page, 'incoming order');
  await answer.click();
  await expectReadable(page, 'preparation time');
  await answer.click();
  // Nothing may be open before the order is cancelled, or the wait below would take an old dialog
  // for the notice.
  await expect(dialogs(page)).toHaveCount(0);
  orderCancelled(shop.service.shop, order);
  await dialogs(page).first().waitFor();
  await expectReadable(page, 'cancelled by the guest');
});

test('customers', async ({ page }) => {
  await signIn(page);
  // Needs the $ as well, since /^Kunden/ would also match "Kundenkarten".
  await screen(page, /^Kunden$/);
  await look(page, /^Hotel Krone/);
  await look(page, '+ Neuer Firmenkunde');
  await tab(page, 'Privatkunden');
  await look(page, '+ Neuer Privatkunde');
  await typeByHand(page, 'baumann');
  await look(page, /^Nina Baumann/);
  await screen(page, /^Nachrichten/);
  await press(page, /^Annemarie/);
  await expectReadable(page, 'talk');
});

test('guests’ cards', async ({ page, shop }) => {
  Object.assign(shop.service.shop.features, { customerCardTab: true, customerCardBalance: true });
  // The page was loaded before the features were switched on, so it is loaded again to start with
  // them.
  await page.reload();
  await signIn(page);
  await screen(page, /^Kundenkarten/);
  await look(page, 'Karte ausgeben');
  await tab(page, 'Karten mit Guthaben');
  await look(page, /Luca Ferrari/);
  await look(page, 'Karte mit Guthaben ausgeben');
});

test('shift and day', async ({ page }) => {
  await signIn(page);
  await screen(page, /^Rapporte/);
  // The three ways of counting are opened and left with Escape, never confirmed; the message "not
  // counted yet" further down depends on that.
  await look(page, 'Stückweise zählen');
  await look(page, 'Betragsweise zählen');
  await look(page, 'Total eingeben');
  await press(page, /^Kasse abschliessen/);
  await expectReadable(page, 'not counted yet');
  await press(page, 'Jetzt zählen');
  await tab(page, 'Berichte');
  await look(page, /^Monat/);
  await press(page, 'Benutzer wechseln');
  await press(page, 'Abmelden');
  await expectReadable(page, 'signing out');
});

test('settings', async ({ page }) => {
  await signIn(page);
  await screen(page, /^Einstellungen/);
  await tab(page, 'Verwaltung');
  await press(page, 'Produkte verwalten');
  for (const kind of ['Produkte', 'Optionsgruppen', 'Kategorien']) {
    await tab(page, kind);
    await expectReadable(page, kind);
  }
  // Leaves the product management, which stayed open across its three tabs, before the next
  // buttons are pressed.
  await page.keyboard.press('Escape');
  await look(page, 'Aktionen');
  await look(page, 'Menü-Reihenfolge');
  await look(page, /^Geräteton/);
  await tab(page, 'Drucker');
  await look(page, 'Drucker hinzufügen');
});

test('the jeweller’s counter', async ({ page, shop }) => {
  changeTrade(shop.service.shop);
  await signIn(page);
  await screen(page, /^Lager/);
  await look(page, /^Trauring Gold, Weite 52/);
  await look(page, 'Etiketten drucken');
  await look(page, 'Retoure an Lieferant');
  await look(page, 'Retoure-Historie');
  await screen(page, /^Rep/);
  // This number, like A-0317 below, has to exist in the books as they are after changeTrade.
  await look(page, /^REP-1051/);
  await look(page, 'Annahme');
  await tab(page, 'Sonderbestellungen');
  await look(page, /^SB-/);
  await look(page, 'Neue Sonderbestellung');
  await screen(page, /^Ankauf/);
  await look(page, /^A-0317/);
  await look(page, 'Edelmetallkurse');
  await look(page, 'Neuer Ankauf');
});
