import { expect, test } from 'vitest';
import { useCartStore } from './cartStore.ts';

test('equal units join one line, and the last line leaves an empty cart', () => {
  const cart = useCartStore.getState();
  const coffee = { id: 'coffee', name: 'Kaffee', basePriceCents: 450 };
  const addCoffee = () => cart.addItem(coffee, null, [], [], 1, null, null, null, null, true);
  addCoffee();
  addCoffee();
  expect(useCartStore.getState().items).toHaveLength(1);
  expect(cart.getTotalCents()).toBe(900);
  cart.removeItem(0);
  expect(cart.getTotalCents()).toBe(0);
});
