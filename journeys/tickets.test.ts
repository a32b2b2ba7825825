/*
 * Follows finished and open receipts through the ticket list: refund, cancellation, exchange,
 * search and loading a table. Sales are booked directly in the demo shop before the page opens,
 * and the order number that comes back is what the tests search for. The outcome is checked in the
 * dialogs, in the shop's orders and, for the first test, on the printed sheets.
 */
import { expect, type Page } from '@playwright/test';
import { bookSale, type SaleBody } from '../demo/sales/sales.ts';
import { sampleSale } from '../demo/sampleSale.ts';
import type { Shop } from '../demo/shop.ts';
import { NEXI_ADDRESS } from '../demo/terminals/nexiSockets.ts';
import { test, typeByHand, typePin } from './shop.ts';

test.use({ stored: { nexi_terminal_ip: NEXI_ADDRESS } });

/** Somebody has bought something before the journey begins. */
function sold(shop: Shop, goods: Record<string, number>, more: SaleBody = {}): string {
  const [staff] = shop.staff;
  if (!staff) throw new Error('nobody works here');
  // What is given in more is spread last and replaces the same fields of the sample sale, for
  // instance its payments.
  return bookSale(shop, { staff, device: '', replay: false }, { ...sampleSale(shop, goods), ...more }).orderNumber;
}

async function signInToTickets(page: Page, name: string, pin: string): Promise<void> {
  // Does not load the page itself, so it also serves for signing in again with everything the page
  // still remembers.
  await page.getByRole('button', { name }).click();
  await typePin(page, pin);
  await page.getByRole('button', { name: /^Bons/ }).click();
}

/** Opens the tickets as the owner. */
async function openTickets(page: Page): Promise<void> {
  await page.goto('/');
  await signInToTickets(page, 'Sandra Keller', '1111');
}

async function say(page: Page, text: RegExp, answer: string): Promise<void> {
  // Chosen by its text, so an answer cannot go to a different message; the click waits until this
  // one appears.
  const alert = page.getByRole('alertdialog').filter({ hasText: text });
  await alert.getByRole('button', { name: answer }).click();
}

test('a receipt goes back to two cards and in cash, another becomes a gift card, an unpaid one is cancelled', async ({
  page,
  shop,
}) => {
  test.slow(); // three receipts, each with its papers
  const { shop: books, printer } = shop.service;
  // No payments but a business customer to be billed: this sale ends as CANCELLED further down,
  // while the paid ones end as REFUNDED.
  const invoice = { payments: [], invoicePayment: true, businessCustomerId: books.businessCustomers[0]?.id ?? null };
  const unpaid = sold(books, { butterzopf: 1 }, invoice);
  // Listed twice below, it stands for two separate card payments of CHF 3.00. With CHF 3.60 in
  // cash that makes 9.60, so 6.00 goes back to the cards and 3.60 by hand.
  const card = { paymentTypeId: 'pay-card', amountCents: 300, terminalProvider: 'nexi' };
  const cold = sold(
    books,
    { 'cafe-creme': 2 },
    { payments: [card, card, { paymentTypeId: 'pay-cash', amountCents: 360 }] },
  );
  const changed = sold(books, { geschenkkorb: 1 });
  await openTickets(page);

  const find = page.getByRole('textbox', { name: 'Ticket suchen...' });
  const give = async (number: string, what: string, button: string) => {
    await page.getByRole('tab', { name: 'Abgeschlossen' }).click();
    await find.fill(number);
    await page.getByRole('button', { name: what, exact: true }).click();
    const dialog = page.getByRole('dialog', { name: `${number}` });
    // The click puts the cursor into the field, because typeByHand is told no field to type into.
    await dialog.getByRole('textbox', { name: /^Grund/ }).click();
    await typeByHand(page, 'Zu viel');
    await dialog.getByRole('button', { name: button, exact: true }).click();
  };
  await give(cold, 'Retoure', 'Retoure buchen');
  // One card for each of the two card payments, ready before the refund is confirmed.
  books.terminals.nexi.reader.guests.push({ card: 'visa' }, { card: 'mastercard' });
  await say(page, /Bar zurück: CHF 3\.60/, 'Erstatten');
  await say(page, /CHF 6\.00 sind zurück auf der Karte\. Bitte dem Gast noch CHF 3\.60 bar/, 'OK');
  await give(unpaid, 'Storno', 'Storno');
  await expect(page.getByText('Bestellung storniert')).toBeVisible();
  await give(changed, 'Umtausch', 'Umtausch');
  await say(page, /neue Artikel kassieren/, 'Zur Kasse');
  await expect(page.getByText('Warenkorb ist leer')).toBeVisible();

  const statusOf = (number: string) => books.orders.find(({ orderNumber }) => orderNumber === number)?.status;
  // Read just once, without retrying. That works because the page has already shown the end of the
  // last step. An exchange counts as REFUNDED, too.
  expect([cold, unpaid, changed].map(statusOf)).toEqual(['REFUNDED', 'CANCELLED', 'REFUNDED']);
  const papers = printer.sheets.map(({ lines }) => lines.join('\n'));
  expect(papers.filter((text) => text.includes('STORNO-BELEG'))).toHaveLength(3);
  // The exchange came last, so the last sheet is its paper and carries the code of the newest
  // voucher.
  expect(papers.at(-1)).toContain(books.vouchers.at(-1)?.code);
});

test('a refund that somebody has begun does not open for whoever signs in next', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  const number = sold(books, { ruchbrot: 1 });
  await openTickets(page);
  await page.getByRole('tab', { name: 'Abgeschlossen' }).click();
  await page.getByRole('textbox', { name: 'Ticket suchen...' }).fill(number);
  // Whoever taps the sale itself finds the way there too.
  await page.getByRole('button', { name: 'Ansehen' }).click();
  await page.getByRole('dialog').getByRole('button', { name: 'Retoure', exact: true }).click();
  const dialog = page.getByRole('dialog');
  await dialog.getByRole('textbox', { name: /^Grund/ }).fill('Zu viel');
  // Ends the sessions at the service while the refund dialog is still open, so the booking that
  // follows is turned down and somebody has to sign in again.
  books.sessions = {};
  await dialog.getByRole('button', { name: 'Retoure buchen' }).click();
  await say(page, /Bitte nochmals versuchen/, 'OK');
  await signInToTickets(page, 'Aylin Demir', '3333');
  // Waits for the tickets first. A count of 0 would also hold while the list is still loading, and
  // would prove nothing.
  await expect(page.getByRole('tab', { name: 'Offene Bons' })).toBeVisible();
  await expect(dialog).toHaveCount(0);
});

test('a table is loaded from its ticket, and a number that is not open is found among all', async ({ page, shop }) => {
  const number = sold(shop.service.shop, { espresso: 1 });
  await openTickets(page);
  // No field is clicked beforehand: the typed number has to find its own way into the search. The
  // sale is already paid and so not among the open ones, which is why the tab changes to Alle.
  await typeByHand(page, number);
  await expect(page.getByRole('tab', { name: 'Alle' })).toHaveAttribute('aria-selected', 'true');
  await expect(page.getByText('1x Espresso')).toBeVisible();
  // The old number would otherwise go on filtering the open tickets.
  await page.getByRole('textbox', { name: 'Ticket suchen...' }).fill('');
  await page.getByRole('tab', { name: 'Offene Bons' }).click();
  // Anywhere in the row.
  await page.getByText('Frau Ammann').click({ force: true });
  await expect(page.getByRole('button', { name: /^Kassieren CHF 11\.70/ })).toBeVisible();
});

test('whoever takes the register over sees which tables are his own', async ({ page }) => {
  await openTickets(page);
  await expect(page.getByText('Bedient von Aylin Demir').first()).toBeVisible();
  // The page is not reloaded, so the labels have to follow the new user: what was served by Aylin
  // Demir now reads as her own table.
  await page.getByRole('button', { name: 'Benutzer wechseln' }).click();
  await page.getByRole('dialog', { name: 'Kasse ist gesperrt' }).getByRole('button', { name: 'Aylin Demir' }).click();
  await typePin(page, '3333');
  await expect(page.getByText('Mein Tisch').first()).toBeVisible();
});
