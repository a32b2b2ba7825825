import { afterEach, beforeEach, expect } from 'vitest';
import { add, cart, product } from '../../../fixtures/cart.ts';
import { signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { holdTimers } from '../../../fixtures/heldTimers.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useMenuStore } from '../../shop/products/menuStore.ts';
import { keepMenuFresh } from './freshMenu.ts';

beforeEach(startPayments);
afterEach(() => {
  setClock();
  useMenuStore.getState().reset();
});

test('a register that is never switched off learns between two sales what was changed at another', async ({
  service: { shop },
}) => {
  await signIn(shop);
  let time = Date.now();
  const timers = holdTimers(() => time);
  const stop = keepMenuFresh();
  const price = () => useMenuStore.getState().categories[0]?.products?.[0]?.basePriceCents;
  await until(() => expect(price()).toBe(450));
  const [espresso] = shop.menu[0]?.products ?? [];
  if (espresso) espresso.basePriceCents = 470;
  const sell = () => {
    add(product('weggli', 120));
    cart().clearCart();
  };
  sell();
  time += 300_000;
  add(product('weggli', 120));
  const loads = () => shop.requests.filter(({ url }) => url.startsWith('/pos/menu')).length;
  expect([loads(), price()]).toEqual([1, 450]);
  cart().clearCart();
  await until(() => expect(price()).toBe(470));
  sell();
  expect(loads()).toBe(2);

  // Prices go on changing when somebody sets the clock back.
  time -= 86_400_000;
  sell();
  time += 300_000;
  sell();
  await until(() => expect(loads()).toBe(3));

  // Before the first guest of the next morning, too.
  if (espresso) espresso.basePriceCents = 490;
  const lookAgain = () => [...timers].find(({ ms }) => ms === 5000)?.run();
  lookAgain();
  expect(loads()).toBe(3);
  useAuthStore.setState({ isLocked: true });
  time += 43_200_000;
  lookAgain();
  expect(loads()).toBe(3);
  useAuthStore.setState({ isLocked: false });
  await until(() => expect(price()).toBe(490));
  stop();
  expect([...timers].filter(({ ms }) => ms === 5000)).toEqual([]);
});
