/*
 * Checks how findBestsellers chooses between the names of the month and the register's own orders.
 * The small menu and the orders below are shared by all cases, and found reduces the result to ids
 * in their order.
 */
import { expect, test } from 'vitest';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import type { MenuCategory, MenuProduct } from '../../shop/products/catalogue.ts';
import { findBestsellers } from './bestsellers.ts';

const product = (id: string, fields: Partial<MenuProduct> = {}): MenuProduct => ({
  id,
  name: id.toUpperCase(),
  basePriceCents: 100,
  isActive: true,
  ...fields,
});
/**
 * Two products are named B: b is inactive, so the name must lead to b2.
 */
const menu: MenuCategory[] = [
  { id: 'one', name: 'One', products: [product('a'), product('b', { isActive: false }), product('b2', { name: 'B' })] },
  { id: 'two', name: 'Two', products: [product('c'), product('d')] },
];
/**
 * By pieces c has 1 + 3 = 4, the missing quantity counting as one, and a has 2. The higher counts
 * of b and gone drop out, as one is inactive and the other not on the menu.
 */
const orders = [
  { id: '1', items: [{ productId: 'c' }, { productId: 'a', quantity: 2 }, { productId: 'b', quantity: 9 }] },
  { id: '2', items: [{ productId: 'c', quantity: 3 }, { productId: 'gone', quantity: 5 }, { productId: null }] },
] as OrderRecord[];
const found = (names: string[], sold = orders) => findBestsellers(menu, names, sold).map(({ id }) => id);

test('the month names the best sellers when it knows three that can be sold', () => {
  expect(found(['D', 'B', 'X', 'A'])).toEqual(['d', 'b2', 'a']);
  expect(found(['D', 'X', 'A'])).toEqual(['c', 'a']);
  // It lists the sizes of a drink one by one.
  expect(found(['D', 'B', 'D', 'A'])).toEqual(['d', 'b2', 'a']);
  // The repeated name counts once, which leaves two products, fewer than the three needed, so the
  // orders decide.
  expect(found(['D', 'D', 'A'])).toEqual(['c', 'a']);
  expect(found([], [])).toEqual([]);
});
