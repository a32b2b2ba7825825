/*
 * Splits one ticket of nine pieces among nine guests, each paying for a single piece, and checks
 * that nothing is lost or charged twice. Two registers write the ticket in turn, then the first
 * one runs the split dialog guest after guest. The service's order list is read live throughout,
 * and the final check gathers the pieces from all the tickets that came out of the split.
 */
import { expect, type Page } from '@playwright/test';
import { test, typePin } from './shop.ts';

const press = (page: Page, name: string | RegExp) =>
  page
    .getByRole('button', { name, exact: typeof name === 'string' })
    .first()
    .click();

async function signIn(page: Page): Promise<void> {
  await press(page, 'Sandra Keller');
  await typePin(page, '1111');
}

/** Orders more on the party's ticket, or begins it, and parks it. */
async function order(page: Page, ...goods: string[]): Promise<void> {
  for (const name of goods) await press(page, new RegExp(`^${name} CHF`));
  await press(page, 'Parken');
  await page.getByText('Warenkorb ist leer').waitFor();
}

test('nine guests share a bill that two registers have written, and each pays what is his', async ({
  page,
  secondPage,
  shop,
}) => {
  test.setTimeout(180_000);
  const { orders } = shop.service.shop;
  await page.goto('/');
  await signIn(page);
  await order(page, ...Array(4).fill('Espresso'), ...Array(3).fill('Schale'));
  // The latest order is this ticket, because order() returns only after the cart has been emptied.
  // It holds seven pieces; the other register adds two.
  const ticket = orders.at(-1);

  await signIn(secondPage);
  const onTicket = async (at: Page, action: string) => {
    await press(at, /^Bons/);
    await at.getByRole('textbox', { name: 'Ticket suchen...' }).fill(String(ticket?.ticketNumber));
    await at.getByRole('button', { name: action }).click();
  };
  await onTicket(secondPage, 'Abrechnen oder Ändern');
  await order(secondPage, 'Café Crème', 'Café Crème');

  // A locator is looked up anew on every use, so it can be set up before the dialog exists and
  // serves all nine rounds.
  const dialog = page.getByRole('dialog', { name: /^Rechnung teilen/ });
  // The bill is opened once; then one guest follows the other.
  await onTicket(page, 'Rechnung teilen');
  for (let guest = 1; guest <= 9; guest++) {
    const line = dialog.getByRole('listitem').first();
    await expect(line).toBeVisible();
    // What others have paid is not cancelled with the rest.
    await expect(dialog.getByRole('button', { name: guest === 1 ? 'Abbrechen' : 'Schliessen' })).toBeVisible();
    const more = line.getByRole('button', { name: '+ 1' });
    // isVisible answers at once without waiting, which is why the line is awaited above. A line
    // without a "+ 1" has a single button that takes it as it is.
    if (await more.isVisible()) await more.click();
    else await line.getByRole('button').click();
    if (process.env.SHOTS && guest === 1)
      await page.screenshot({ path: `${process.env.SHOTS}/split-${page.viewportSize()?.width}.png` });
    await press(page, /^Bon drucken & Kassieren/);
    const payment = page.getByRole('dialog', { name: 'Kassieren' });
    // Odd guests pay with a note of 20 and even ones by card, so five cash and four card payments
    // alternate on one bill.
    if (guest % 2) {
      await payment.getByRole('button', { name: '20', exact: true }).click();
      await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
    } else {
      await payment.getByRole('button', { name: 'Karte extern' }).click();
      await payment.getByRole('button', { name: 'Ja' }).click();
    }
    await press(page, 'Ohne Stempel weiter');
    await press(page, 'Fertig');
    await expect(page.getByText('Warenkorb ist leer')).toBeVisible();
  }

  // The tickets split off carry the id of the one they came from, and the original counts too:
  // eight split off plus the original make nine.
  const paid = orders.filter(({ id, fromSplitTicketId }) => id === ticket?.id || fromSplitTicketId === ticket?.id);
  const pieces = paid.flatMap(({ items }) => items.map(({ productName, quantity }) => `${quantity} ${productName}`));
  expect([paid.length, ticket?.ticketStatus]).toEqual([9, 'PAID']);
  // Sorting makes the order of payment irrelevant. A piece lost, doubled or left together with
  // another would change this list.
  expect(pieces.sort()).toEqual([
    ...Array(2).fill('1 Café Crème'),
    ...Array(4).fill('1 Espresso'),
    ...Array(3).fill('1 Schale'),
  ]);
});
