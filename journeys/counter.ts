import { expect, type Page } from '@playwright/test';
import { typePin } from './shop.ts';

/* What staff do at the counter in journeys about something else. */

/** Presses the first button of this name. */
export const press = (page: Page, name: string | RegExp): Promise<void> =>
  page
    .getByRole('button', { name, exact: typeof name === 'string' })
    .first()
    .click();

/** The owner takes the register over. */
export async function signIn(page: Page): Promise<void> {
  await press(page, 'Sandra Keller');
  await typePin(page, '1111');
}

export async function payInCash(page: Page, total: string): Promise<void> {
  await press(page, `Kassieren CHF ${total}`);
  const payment = page.getByRole('dialog', { name: 'Kassieren' });
  await payment.getByRole('button', { name: 'Passend' }).click();
  await payment.getByRole('button', { name: 'Bargeld - Abschliessen' }).click();
  await page.getByRole('complementary', { name: 'Kassenbon' }).getByRole('button', { name: 'Fertig' }).click();
}

/** The sale is booked and out of the cart: what follows it stands there. */
export const expectSold = (page: Page): Promise<void> =>
  expect(page.getByRole('button', { name: /^(Ohne Stempel weiter|Fertig)$/ })).toBeVisible();

/** Counts what is tapped from now on. */
export async function countTaps(page: Page): Promise<() => Promise<number>> {
  await page.evaluate(`{
    globalThis.taps = 0;
    addEventListener('pointerdown', () => { globalThis.taps++; }, true);
  }`);
  return () => page.evaluate('globalThis.taps');
}
