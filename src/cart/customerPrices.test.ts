import { expect, test } from 'vitest';
import type { MenuProduct } from '../shop/products/catalogue.ts';
import { type CustomerPriceList, normalizeCustomerPriceList, serializeCustomerPriceList } from './customerPrices.ts';
import type { CartLine } from './lines/cartLine.ts';
import { applyCustomerPriceToLine } from './lines/customerPricedLines.ts';
import { calculateItemPrice } from './lines/linePrices.ts';

const read = (prices: unknown, fields: object = {}) =>
  normalizeCustomerPriceList({ prices, ...fields }, 'c', 'server', 1000);

test('of a list what can be relied on is kept, the later price at the place of the earlier', () => {
  const list = read([
    { productId: ' a ', variantId: ' ', priceCents: 100 },
    { productId: 'b', variantId: 'v', priceCents: 0 },
    { productId: 'a', priceCents: 90 },
    { productId: 'a', variantId: 'w', priceCents: 12.5 },
    { productId: 'a', variantId: 'w', priceCents: -1 },
    { productId: 'a', variantId: 'w', priceCents: 10_000_001 },
    { productId: 'a', variantId: 'w', priceCents: '100' },
    { productId: '', priceCents: 100 },
    null,
  ]) as CustomerPriceList;
  expect(list.prices).toEqual([
    { productId: 'a', variantId: null, priceCents: 90 },
    { productId: 'b', variantId: 'v', priceCents: 0 },
  ]);
  const stored = normalizeCustomerPriceList(JSON.parse(serializeCustomerPriceList(list)), 'c', 'cache', 9000);
  expect(stored).toEqual({ ...list, source: 'cache' });
});

test.each([
  ['no list', {}],
  ['a bare list', []],
  ['another customer’s', { prices: [], businessCustomerId: 'd' }],
  ['nothing', null],
])('%s is no price list', (_, body) => {
  expect(normalizeCustomerPriceList(body, 'c', 'server')).toBeNull();
});

const small = { id: 's', name: 'S', priceCents: 500 };
const large = { id: 'l', name: 'L', priceCents: 650 };
const product: MenuProduct = { id: 'p', name: 'P', basePriceCents: 600, posPriceCents: 480, variants: [small, large] };
const line = (fields: Partial<CartLine> = {}): CartLine => ({
  product,
  addons: [],
  selectedOptions: [],
  quantity: 1,
  catalogLine: true,
  ...fields,
});
const forProduct = read([{ productId: 'p', priceCents: 450 }]);
const forLarge = read([{ productId: 'p', variantId: 'l', priceCents: 550 }]);

test.each<[string, CartLine, CustomerPriceList | null, number, boolean]>([
  ['the product’s price', line(), forProduct, 450, true],
  ['a variant without price costs what it costs anybody', line({ variant: large }), forProduct, 650, false],
  ['the variant’s price', line({ variant: large }), forLarge, 550, true],
  ['the register’s own price stays without the customer’s', line(), forLarge, 480, false],
  ['and for the cheapest variant', line({ variant: small }), forLarge, 480, false],
  ['not from the catalogue', line({ catalogLine: undefined }), forProduct, 480, false],
  ['measured', line({ measuredQty: 2 }), forProduct, 960, false],
  ['an open price', line({ product: { ...product, openPrice: true } }), forProduct, 480, false],
  [
    'a price override is not moved',
    line({ quantity: 2, overrideUnitCents: 400, itemDiscount: { type: 'FIXED', value: 160 } }),
    forProduct,
    800,
    true,
  ],
])('a line under a price list: %s', (_, sold, list, cents, isMarked) => {
  const priced = applyCustomerPriceToLine(sold, list);
  expect([calculateItemPrice(priced), !!priced.customerPrice]).toEqual([cents, isMarked]);
  expect(applyCustomerPriceToLine(priced, list)).toBe(priced);
  expect(calculateItemPrice(applyCustomerPriceToLine(priced, null))).toBe(calculateItemPrice(sold));
});
