/*
 * Covers the register's dealings with known customers: selling to them on invoice and exchanging
 * messages with them. The first test creates a company with a discount, takes it into the cart,
 * and then does the same with a private contact. The second one answers a message, taps twice
 * where a button has moved away, and lets another message arrive while the register is locked.
 * What the screen shows is compared with the shop's orders, chats and requests.
 */
import { expect, type Page } from '@playwright/test';
import { messageArrives } from '../demo/arrivals.ts';
import { test, typeByHand, typePin } from './shop.ts';

/**
 * A plain name also matches as part of a longer one, and the first hit is taken. Where that would
 * be too loose, the callers pass an anchored pattern such as /^Kunden$/.
 */
const press = (page: Page, name: string | RegExp) => page.getByRole('button', { name }).first().click();

async function signIn(page: Page): Promise<void> {
  await page.goto('/');
  await press(page, 'Sandra Keller');
  await typePin(page, '1111');
}

/** The customer is on the cart now: sells a coffee on invoice. */
async function sellOnInvoice(page: Page, recipient: string): Promise<void> {
  await press(page, /^Espresso/);
  await press(page, /^Kassieren CHF/);
  await page.getByRole('dialog', { name: 'Kassieren' }).getByRole('button', { name: 'Auf Rechnung' }).click();
  const question = page.getByRole('alertdialog', { name: 'Auf Rechnung' });
  // The invoice's recipient must be named before anything is confirmed.
  await expect(question).toContainText(recipient);
  await question.getByRole('button', { name: 'Bestätigen' }).click();
  await page.getByRole('complementary', { name: 'Kassenbon' }).getByRole('button', { name: 'Fertig' }).click();
}

test('a new company buys on invoice with its discount, and at the jeweller’s a contact does', async ({
  page,
  shop,
}) => {
  test.slow(); // two sales
  const { shop: books } = shop.service;
  // sellOnInvoice has no step for the question about stamps, so stamps are switched off before the
  // page is opened.
  Object.assign(books.features, { jewelryMode: true, stampCard: false });
  await signIn(page);

  await press(page, /^Kunden$/);
  await press(page, '+ Neuer Firmenkunde');
  const form = page.getByRole('dialog', { name: 'Neuer Firmenkunde' });
  await form.getByLabel('Firmenname *').fill('Muster AG');
  const discount = form.getByLabel('Rabatt %');
  await discount.fill('10');
  // Delays the saving by two seconds, which leaves time to type into the form while it is under
  // way.
  books.failures = [{ kind: 'slow', path: 'POST', ms: 2000, times: 1 }];
  await form.getByRole('button', { name: 'Speichern' }).click();
  await discount.focus(); // too late to change it
  await typeByHand(page, '5');
  // With a timeout of 1 ms the value has to be right immediately: the digit typed during saving
  // must have had no effect.
  await expect(discount).toHaveValue('10', { timeout: 1 });
  await page
    .getByRole('dialog', { name: 'Muster AG' })
    .getByRole('button', { name: 'In die Kasse übernehmen' })
    .click();
  await expect(page.getByText('Muster AG in die Kasse übernommen (-10%)')).toBeVisible();
  await sellOnInvoice(page, 'Muster AG');
  // Ten percent of the espresso's 450 cents gives the discount of 45.
  expect(books.orders.at(-1)).toMatchObject({
    businessCustomer: { companyName: 'Muster AG' },
    paymentMethod: 'invoice',
    discountCents: 45,
  });

  await press(page, /^Kunden$/);
  await page.getByRole('tab', { name: 'Privatkunden' }).click();
  await page
    .getByRole('listitem')
    .filter({ hasText: 'Nina Baumann' })
    .getByRole('button', { name: 'In die Kasse' })
    .click();
  await sellOnInvoice(page, 'Nina Baumann');
  expect(books.orders.at(-1)).toMatchObject({ posContactId: 'kontakt-baumann', paymentMethod: 'invoice' });
});

test('a customer who writes is answered, and what comes at a locked register stays unread', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  books.random = () => 0; // always the same guest
  await signIn(page);
  messageArrives(books, 'Haben Sie noch Butterzopf?');
  await press(page, /^Nachrichten/);
  await press(page, /^Nina Baumann/);
  await expect(page.getByRole('listitem').filter({ hasText: 'Butterzopf' })).toHaveCount(2); // in the list and in the talk
  await page.getByRole('textbox', { name: 'Nachricht schreiben...' }).fill('Ja, zwei Stück.');
  await press(page, 'Senden');
  // The emptied field shows that the message has gone out, so the chat can be read from the shop.
  await expect(page.getByRole('textbox', { name: 'Nachricht schreiben...' })).toHaveValue('');
  const chat = books.chats.find(({ customer }) => customer.name === 'Nina Baumann');
  // The newest message comes first, so the reply stands before the question.
  expect(chat?.messages.map(({ message }) => message)).toEqual(['Ja, zwei Stück.', 'Haben Sie noch Butterzopf?']);

  // The first chat's actions close, and the second one moves up: another tap on the same place archives nothing.
  const actions = page.getByRole('button', { name: /^Aktionen: / });
  await actions.first().click();
  // The place is measured while the first chat's actions are open, because that is where a finger
  // would still be after the list has moved.
  const { x, y } = (await actions.nth(1).boundingBox()) ?? { x: 0, y: 0 };
  // Two rounds, one for each letter. The pause lets the list settle, so the second click meets
  // whatever has moved under the same spot.
  for (const _ of 'ab') {
    await page.mouse.click(x + 22, y + 22);
    await page.waitForTimeout(600);
  }
  expect(books.requests.filter(({ url }) => url.endsWith('/archive'))).toEqual([]);

  await press(page, 'Benutzer wechseln');
  const lock = page.getByRole('dialog', { name: 'Kasse ist gesperrt' });
  await expect(lock).toBeVisible();
  messageArrives(books, 'Legen Sie mir beide zurück?');
  await page.waitForTimeout(11_000); // the screen beneath has asked for news once more
  // The chat was open when the register was locked. Fetching news beneath the lock must not count
  // as reading it.
  expect(chat?.unreadCount).toBe(1);
  await lock.getByRole('button', { name: 'Noah Favre' }).click();
  await typePin(page, '4444');
  // Another member of staff unlocks the register and sees the new text in the list. The chat
  // hasn't been opened by them, so the message stays unread.
  await expect(page.getByRole('button', { name: /^Nina Baumann/ })).toContainText('Legen Sie mir beide zurück?');
  expect(chat?.unreadCount).toBe(1);
});
