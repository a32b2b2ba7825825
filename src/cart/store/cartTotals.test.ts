import { expect, test, vi } from 'vitest';
import { onOrder, onTicket } from '../../../fixtures/cart.ts';
import type { MenuProduct } from '../../shop/products/catalogue.ts';
import type { TaxRate } from '../../shop/taxRates.ts';
import { normalizeCustomerPriceList } from '../customerPrices.ts';
import type { CartDiscount, CartLine } from '../lines/cartLine.ts';
import { type CartState, type ChangeOf, freshCart } from './cartState.ts';
import { checkoutTotalBlocked, discountCents, settleCents, taxBreakdown, totalCents } from './cartTotals.ts';

const line = (
  priceCents: number,
  rate: number | null = 8.1,
  product: Partial<MenuProduct> = {},
  fields: Partial<CartLine> = {},
): CartLine => ({
  product: { id: 'p', name: 'P', basePriceCents: priceCents, taxRate: { rate } as TaxRate, ...product },
  addons: [],
  selectedOptions: [],
  quantity: 1,
  ...fields,
});
const cart = (items: CartLine[], fields: ChangeOf<CartState> = {}): CartState => ({
  ...freshCart,
  fulfillmentType: 'PICKUP',
  items,
  ...fields,
});
const percent = (value: number, fields: Partial<CartDiscount> = {}): CartDiscount => ({
  type: 'PERCENTAGE',
  value,
  amountCents: 0,
  ...fields,
});
const rows = (sale: CartState, taxExempt = false) =>
  taxBreakdown(sale, taxExempt).map(({ rate, netCents, taxCents }) => `${rate}: ${netCents} + ${taxCents}`);

test.each<[string, CartDiscount | null, number, number, number]>([
  ['no discount', null, 734, 0, 735],
  ['10 %', percent(10), 734, 73, 660],
  ['more than the goods', { type: 'FIXED', value: 0, amountCents: 5000 }, 3200, 3200, 0],
])('%s', (_, discount, goodsCents, offCents, total) => {
  const sale = cart([line(goodsCents)], { discount });
  expect([discountCents(sale), totalCents(sale)]).toEqual([offCents, total]);
});

test.each<[string, CartLine[], ChangeOf<CartState>, string[]]>([
  ['an empty cart', [], {}, []],
  ['rates, the highest first', [line(1000, 2.6), line(1000)], {}, ['8.1: 925 + 75', '2.6: 975 + 25']],
  ['eating in', [line(1000, 2.6), line(1000, 0)], { fulfillmentType: 'DINE_IN' }, ['8.1: 1850 + 150']],
  ['untaxed goods taken away', [line(1000, 0)], {}, []],
  ['alcohol', [line(1000, 0, { isAlcoholic: true })], {}, ['8.1: 925 + 75']],
  ['a gift card', [line(5000, 8.1, { id: 'giftcard-1' })], {}, []],
  ['a punch card', [line(1000, 8.1, { id: 'punchcard-1' })], {}, ['8.1: 925 + 75']],
  ['used goods', [line(1000, 8.1, { marginScheme: true, purchaseCostCents: 600 })], {}, ['8.1: 970 + 30']],
  [
    'used goods sold below cost',
    [line(1000, 8.1, { marginScheme: true, purchaseCostCents: 1200 })],
    {},
    ['8.1: 1000 + 0'],
  ],
  ['a discount', [line(1000)], { discount: percent(10) }, ['8.1: 833 + 67']],
])('VAT of %s', (_, items, fields, expected) => {
  expect(rows(cart(items, fields))).toEqual(expected);
  expect(rows(cart(items, fields), true)).toEqual([]);
});

test('a product without rate is taxed by how it is served, and named in the log', () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const items = [line(1000, null)];
  expect(rows(cart(items))).toEqual(['2.6: 975 + 25']);
  expect(rows(cart(items, { fulfillmentType: 'DINE_IN' }))).toEqual(['8.1: 925 + 75']);
  expect(warn).toHaveBeenCalledExactlyOnceWith('[Tax] Artikel ohne taxRate, Fallback je Fulfillment:', 'P');
  warn.mockRestore();
});

const customer = { id: 'c', companyName: 'C' };
const priceList = (discountOnCustomerPrices: boolean) =>
  normalizeCustomerPriceList(
    { discountOnCustomerPrices, prices: [{ productId: 'p', priceCents: 500 }] },
    'c',
    'server',
  );
const customerPrice = { businessCustomerId: 'c', unitCents: 500, listUnitCents: 600 };

test.each<[string, CartDiscount, CartLine, boolean, number]>([
  [
    'the customer’s own leaves out',
    percent(10, { businessAuto: true }),
    line(500, 8.1, {}, { customerPrice }),
    false,
    100,
  ],
  ['unless the list says so', percent(10, { businessAuto: true }), line(500, 8.1, {}, { customerPrice }), true, 150],
  ['any other takes in', percent(10), line(500, 8.1, {}, { customerPrice }), false, 150],
  ['a loaded line at the customer’s price', percent(10, { businessAuto: true }), line(500), false, 100],
  [
    'the same with a surcharge',
    percent(10, { businessAuto: true }),
    line(650, 8.1, {}, { optionsText: 'Käse (+CHF 1.50)' }),
    false,
    100,
  ],
  ['a loaded line at another price', percent(10, { businessAuto: true }), line(600), false, 160],
])('a discount and lines at customer prices: %s', (_, discount, special, onCustomerPrices, expected) => {
  const items = [special, line(1000, 8.1, { id: 'other' }, { catalogLine: true })];
  const sale = cart(items, { discount, businessCustomer: customer, customerPrices: priceList(onCustomerPrices) });
  expect(discountCents(sale)).toBe(expected);
  const gross = taxBreakdown(sale, false).reduce((sum, row) => sum + row.netCents + row.taxCents, 0);
  expect(gross).toBe(items.reduce((sum, { product }) => sum + product.basePriceCents, 0) - expected);
});

test('a locked loaded order costs what the service says', () => {
  const settle = { payable: { payableCents: 842 } } as CartState['loadedSettle'];
  const loaded = cart([line(9900)], { ...onOrder, loadedSettle: settle });
  expect(settleCents(loaded)).toBe(840);
  expect(settleCents({ ...loaded, ...onTicket })).toBe(9900);
  expect([-5, Number.NaN, '5', undefined, 0].map(checkoutTotalBlocked)).toEqual([true, true, true, true, false]);
});
