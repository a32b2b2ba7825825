import { afterEach, beforeEach, expect, vi } from 'vitest';
import { add, alerts, product, startCart } from '../../../fixtures/cart.ts';
import { test } from '../../../fixtures/shop.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { openSelling, useSellingStore } from '../sellingStore.ts';
import { bookToCard } from './useCustomerCardBooking.ts';

vi.mock('../../loyalty/cardReader/cardReader.ts', async (original) => ({
  ...(await original<object>()),
  readCardUid: async () => 'A CARD WITHOUT TAB',
}));

let closeSelling = () => {};
beforeEach(() => {
  startCart();
  closeSelling = openSelling();
  add(product('espresso', 450));
});
afterEach(() => closeSelling());

test('a card that comes to the reader while the cart is being paid does nothing', async ({ service: _ }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  await bookToCard();
  expect(alerts()).toEqual(['Keine offene Kundenkarte']);

  const late = bookToCard();
  useSellingStore.setState({ checkout: 'paying' });
  await late;
  expect(alerts()).toEqual([]);
});
