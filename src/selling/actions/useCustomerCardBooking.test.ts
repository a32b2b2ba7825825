import { afterEach, beforeEach, expect } from 'vitest';
import { add, alerts, cart, product, startCart } from '../../../fixtures/cart.ts';
import { until } from '../../../fixtures/checkout.ts';
import { test as base } from '../../../fixtures/shop.ts';
import { acrCcid } from '../../platform/modules/acrCcid.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { openSelling, useSellingStore } from '../sellingStore.ts';
import { bookToCard } from './useCustomerCardBooking.ts';

/** What the reader is waiting with; null while it is free. */
let waiting: { hold: (uid: string) => void } | null = null;

const test = base.extend<{ signedIn: undefined }>({
  signedIn: async ({ service: _ }, use) => {
    await useAuthStore.getState().loginWithPin('sandra', '1111');
    await use(undefined);
  },
});

let closeSelling = () => {};
beforeEach(() => {
  waiting = null;
  let fail = (_error: Error) => {};
  const end = () => {
    waiting = null;
  };
  acrCcid.register({
    isAttached: async () => ({ attached: true, hasPermission: true }),
    requestPermission: async () => true,
    readUid: () =>
      new Promise<string>((hold, reject) => {
        waiting = { hold };
        fail = reject;
      }).finally(end),
    cancelRead: async () => fail(Object.assign(new Error('cancelled'), { code: 'ACR_CANCELLED' })),
  });
  startCart();
  closeSelling = openSelling();
  add(product('espresso', 450));
});
afterEach(() => {
  closeSelling();
  acrCcid.register(undefined);
});

test('a card without a tab books nothing', async ({ signedIn: _ }) => {
  const booked = bookToCard();
  await until(() => expect(waiting).not.toBe(null));
  waiting?.hold('04A1B2C3');
  await booked;
  expect(alerts()).toEqual(['Keine offene Kundenkarte']);
});

test.for<[string, () => void]>([
  ['the cart is being paid', () => useSellingStore.setState({ checkout: 'paying' })],
  ['the cart is emptied', () => cart().clearCart()],
  [
    'another ticket takes its place',
    () => void cart().loadFromTicket({ id: 'table 5', ticketNumber: 'T-5', items: [] }),
  ],
  ['the screen is left', () => closeSelling()],
])('nobody waits for a card once %s', async ([, goOn], { signedIn: _ }) => {
  const booked = bookToCard();
  await until(() => expect(waiting).not.toBe(null));
  goOn();
  await booked;
  expect([waiting, alerts()]).toEqual([null, []]);
});
