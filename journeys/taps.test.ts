/*
 * Measures how many taps a usual cash sale costs, by serving three guests in a row and then
 * starting on a fourth.
 */
import { expect } from '@playwright/test';
import { countTaps, press, signIn } from './counter.ts';
import { test } from './shop.ts';

test('a coffee and two Gipfel in exact cash take six taps, and then comes the next guest', async ({ page, shop }) => {
  const { shop: books } = shop.service;
  await page.goto('/');
  await signIn(page);
  await press(page, /^Alle Produkte/);
  const { length } = books.orders;
  const taps = await countTaps(page);
  const guests = 3;
  for (let guest = 0; guest < guests; guest++) {
    for (const name of ['Espresso', 'Buttergipfel', 'Buttergipfel']) await press(page, new RegExp(`^${name} CHF`));
    await press(page, /^Kassieren CHF/);
    await press(page, 'Passend');
    await press(page, 'Bargeld - Abschliessen');
  }
  await press(page, /^Espresso CHF/);
  await expect(page.getByRole('button', { name: 'Kassieren CHF 4.50' })).toBeVisible();
  // Three products, Kassieren, Passend and Abschliessen are six taps, so 3 × 6 + 1 = 19. The extra
  // one is the fourth guest's espresso, which needs no tap to close the receipt before it.
  expect(await taps()).toBe(guests * 6 + 1);
  expect(books.orders.slice(length).map(({ totalCents }) => totalCents)).toEqual([810, 810, 810]);
});
