import { expect, test } from 'vitest';
import { formatChf, roundChf5 } from '../../money.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import type { CartLine, ItemDiscount } from './cartLine.ts';
import {
  calculateItemLineBaseCents,
  calculateItemPrice,
  itemDiscountOffCents,
  measuredUnitPriceCents,
  selectionTextSurchargeCents,
  storedLineDeduction,
} from './linePrices.ts';

test('amounts are written in francs and rounded to 5 Rappen, halves upward', () => {
  expect([875, -250, 0].map(formatChf)).toEqual(['CHF 8.75', 'CHF -2.50', 'CHF 0.00']);
  expect([12, 13, -12, -13, 12.5, -2].map(roundChf5)).toEqual([10, 15, -10, -15, 15, 0]);
});

const product = (fields: Partial<MenuProduct> = {}): MenuProduct => ({
  id: 'p',
  name: 'P',
  basePriceCents: 700,
  ...fields,
});
const variants = (...prices: number[]) =>
  prices.map((priceCents, index) => ({ id: 'ABC'.charAt(index), name: '', priceCents }));

test.each<[string, Partial<MenuProduct>, string | null, number]>([
  ['no variant', {}, null, 700],
  ['the chosen variant', { variants: variants(400, 600) }, 'B', 600],
  ['a register price of 0 counts as none', { posPriceCents: 0, variants: variants(400, 600) }, 'A', 400],
  ['the register price', { posPriceCents: 450, variants: variants(400, 600) }, null, 450],
  ['the register price for the cheapest variant', { posPriceCents: 450, variants: variants(600, 400) }, 'B', 450],
  ['not for a dearer one', { posPriceCents: 450, variants: variants(400, 600) }, 'B', 600],
  ['only for the first of the cheapest', { posPriceCents: 500, variants: variants(300, 300) }, 'B', 300],
])('unit price: %s', (_, fields, variantId, expected) => {
  const priced = product(fields);
  const variant = priced.variants?.find(({ id }) => id === variantId);
  expect(measuredUnitPriceCents(priced, variant)).toBe(expected);
});

const line = (fields: Partial<CartLine> = {}): CartLine => ({
  product: product({ basePriceCents: 2490 }),
  addons: [],
  selectedOptions: [],
  quantity: 1,
  ...fields,
});

test('add-ons and options belong to the unit; a measured line ignores its quantity', () => {
  const addons = [{ id: 'a', name: 'A', priceCents: 100 }];
  const selectedOptions = [{ groupId: 'g', groupName: 'G', optionName: 'O', priceCents: 10 }];
  expect(calculateItemLineBaseCents(line({ addons, selectedOptions, quantity: 2 }))).toBe(5200);
  expect(calculateItemLineBaseCents(line({ measuredQty: 0.347 }))).toBe(865);
  expect(calculateItemLineBaseCents(line({ measuredQty: 0.5, quantity: 3 }))).toBe(1245);
});

test.each<[number, ItemDiscount['type'], number, number]>([
  [1230, 'PERCENTAGE', 10, 125],
  [232, 'PERCENTAGE', 150, 230],
  [10000, 'PERCENTAGE', 0.5, 100],
  [1000, 'PERCENTAGE', -5, 0],
  [1000, 'FIXED', 7, 5],
  [1000, 'FIXED', 7.9, 5],
  [1000, 'FIXED', 8, 10],
  [232, 'FIXED', 9000, 232],
  [0, 'FIXED', 100, 0],
])('of %i a %s discount of %d takes off %i', (baseCents, type, value, off) => {
  expect(itemDiscountOffCents(baseCents, { type, value })).toBe(off);
});

test('a promotion takes its share of what the item discount left, the free items before the ticket promotion', () => {
  const share = { promotionId: 'x', promotionName: null, discountCents: 2000 };
  const itemDiscount: ItemDiscount = { type: 'FIXED', value: 1000 };
  expect(calculateItemPrice(line({ itemDiscount, ticketPromo: { ...share, discountCents: 13 } }))).toBe(1477);
  expect(calculateItemPrice(line({ itemDiscount, ticketPromo: share }))).toBe(0);
  const freeItemPromo = { ...share, freeQuantity: 1, discountCents: 90 };
  expect(calculateItemPrice(line({ freeItemPromo, ticketPromo: share }))).toBe(2400);
});

test.each<[{ lineGrossCents?: number } | null, ItemDiscount | undefined]>([
  [{ lineGrossCents: 230 }, { type: 'FIXED', value: 250, exact: true }],
  [{ lineGrossCents: 233 }, { type: 'FIXED', value: 247, exact: true }],
  [{ lineGrossCents: 0 }, { type: 'FIXED', value: 480, exact: true }],
  [{ lineGrossCents: 480 }, undefined],
  [{ lineGrossCents: 500 }, undefined],
  [{}, undefined],
  [null, undefined],
])('two units at 240 that were stored as %j are loaded with %j', (stored, expected) => {
  const deduction = storedLineDeduction(stored, 240, 2);
  expect(deduction).toEqual(expected);
  if (deduction) expect(480 - itemDiscountOffCents(480, deduction)).toBe(stored?.lineGrossCents);
});

test('the surcharges in an options text are added up', () => {
  expect(selectionTextSurchargeCents('Gross, Speck (+CHF 1.50), +Käse (+CHF 2.00), Ei (+CHF 1.5)')).toBe(350);
  expect(selectionTextSurchargeCents(undefined)).toBe(0);
});
