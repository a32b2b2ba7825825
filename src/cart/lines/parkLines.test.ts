import { beforeEach, expect, test } from 'vitest';
import { add, cart, lines, offer, product, promotion, startCart } from '../../../fixtures/cart.ts';
import { parkLinesOf } from './parkLines.ts';

beforeEach(startCart);

test.each<[string, object, string, string]>([
  ['a percentage', {}, '3 beer 1080', '1 beer 360'],
  ['an amount', { discountType: 'FIXED_AMOUNT', discountValue: 90 }, '3 beer 1110', '1 beer 370'],
  ['three for two', { discountType: 'BUNDLE_X_FOR_Y', bundleBuy: 3, bundlePay: 2 }, '3 beer 800', '1 beer 265'],
  ['a special price', { discountType: 'SPECIAL_PRICE', specialPriceCents: 250 }, '3 beer 750', '1 beer 250'],
])('no beer is free once two of three leave a ticket: %s', (_, fields, parked, left) => {
  offer(promotion(fields));
  add(product('beer', 400), { quantity: 3 });
  const items = parkLinesOf(cart().items).map((line) => ({ ...line, id: 'l', lineGrossCents: line.lineSubtotalCents }));
  cart().loadFromTicket({ id: 't', ticketNumber: '12', items });
  expect(lines()).toEqual([parked]);
  const edit = (quantity: number) => cart().replaceItem(0, product('beer', 400), { quantity });
  for (const take of [(quantity: number) => cart().updateQuantity(0, quantity), edit]) {
    take(1);
    expect(lines()).toEqual([left]);
    take(3); // a wrong tap
    expect(lines()).toEqual([parked]);
  }
});
