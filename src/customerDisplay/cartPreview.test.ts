/*
 * Checks what the customer's page is told about the cart, first as the body that is built, then as
 * what reaches the service. The building tests fill the real cart store and compare amounts in
 * cents. The broadcast test swaps the clock, so that it decides itself when the 300 ms delay is
 * over, and then polls the service for the result.
 */
import { afterEach, expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { useCartStore } from '../cart/cartStore.ts';
import { loadedContent } from '../cart/loaded/loadedContent.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { setClock } from '../platform/clock.ts';
import { useAuthStore } from '../session/authStore.ts';
import type { MenuProduct } from '../shop/products/catalogue.ts';
import { startCartBroadcast } from './cartBroadcast.ts';
import { buildCartPreview } from './cartPreview.ts';

const { tPrint } = useLanguageStore.getState();
const variant = { id: 'v', name: 'Gross', priceCents: 1000 };
const addon = { id: 'a', name: 'Rahm', priceCents: 0 };
const cake: MenuProduct = { id: 'cake', name: 'Torte', basePriceCents: 1000, variants: [variant] };
const tea: MenuProduct = { id: 'tea', name: 'Tee', basePriceCents: 500 };
const cart = useCartStore.getState();
const add = () => {
  cart.addItem(cake, { variant, addons: [addon] });
  cart.addItem(tea);
};
const preview = () => buildCartPreview(useCartStore.getState(), tPrint);

afterEach(() => {
  setClock();
  cart.clearCart();
});

test('the preview shows the lines and their sum, without cart discount and tip', () => {
  add();
  cart.setDiscount({ type: 'PERCENTAGE', value: 10, amountCents: 0 });
  cart.setTipCents(200);
  // A 10% discount would take off 150 and the tip add 200, yet the total stays 1500. The tax is
  // contained in it: 1500 - 1500 / 1.081 = 112.4, rounded to 112.
  expect(preview()).toEqual({
    items: [
      { name: 'Torte (Gross)', quantity: 1, priceCents: 1000, optionsText: 'Rahm' },
      { name: 'Tee', quantity: 1, priceCents: 500, optionsText: null },
    ],
    subtotalCents: 1500,
    taxCents: 112,
    totalCents: 1500,
    fulfillmentType: 'DINE_IN',
    tableNumber: null,
    currency: 'CHF',
  });
});

test('a loaded order shows the amounts of the service and what is left to pay', () => {
  add();
  const payable = { pricingVersion: 1, totalCents: 1300, payableCents: 1000, discountCents: 100 };
  const order = { id: 'o1', totalCents: 1300, payable, items: [{ lineGrossCents: 900 }, { lineGrossCents: 500 }] };
  useCartStore.setState(loadedContent(order));
  // The stored line amounts 900 and 500 replace the cart's prices; less 100 discount and 300 paid,
  // 1000 is left. The tax still comes from the cart's own sum of 1500, otherwise it would be 75.
  expect(preview()).toMatchObject({
    items: [
      { name: 'Torte (Gross)', priceCents: 900 },
      { name: 'Tee', priceCents: 500 },
      { name: 'Rabatt', quantity: 1, priceCents: -100, optionsText: null },
      { name: 'Bereits bezahlt', priceCents: -300 },
    ],
    subtotalCents: 1000,
    taxCents: 112,
    totalCents: 1000,
  });
});

test('each burst of changes is told once, an emptied cart too', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  let pending: (() => void) | undefined;
  const realAfter = (ms: number, run: () => void) => {
    const timer = setTimeout(run, ms);
    return () => clearTimeout(timer);
  };
  setClock({
    now: Date.now,
    random: Math.random,
    // Only the broadcast's delay is held back; other timers run for real.
    after: (ms, run) => {
      if (ms !== 300) return realAfter(ms, run);
      pending = run;
      return () => {
        // Stopping an older timer must not drop a newer one that has taken its place.
        if (pending === run) pending = undefined;
      };
    },
  });
  const pass = () => {
    const run = pending;
    pending = undefined;
    run?.();
  };
  const stop = startCartBroadcast();
  // The first telling finds an empty cart and nothing told before, so it posts nothing.
  pass();
  // Two changes, but the second replaces the timer of the first, so one preview carries both
  // lines.
  add();
  pass();
  await expect.poll(() => shop.cartPreview?.items.length).toBe(2);
  cart.clearCart();
  pass();
  await expect.poll(() => shop.cartPreview).toBeUndefined();
  // An empty cart is told once.
  shop.cartPreview = { items: [], totalCents: 0 };
  // The table number is watched too and sets the timer, but with no lines now and none told last
  // time, neither request goes out.
  cart.setTableNumber('5');
  pass();
  add();
  stop();
  expect(pending).toBeUndefined();
  expect(shop.cartPreview).toEqual({ items: [], totalCents: 0 });
});
