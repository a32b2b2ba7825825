import { expect, test } from 'vitest';
import type { CartDiscount } from '../../cart/lines/cartLine.ts';
import { cartDiscountText, parseCartDiscount } from './cartDiscountText.ts';

test.each<[CartDiscount['type'], string, number | null]>([
  ['PERCENTAGE', '12.5', 12.5],
  ['PERCENTAGE', '10%', 10],
  ['PERCENTAGE', '0', null],
  ['PERCENTAGE', '-5', null],
  ['FIXED', '5,50', 550],
  ['FIXED', '5.5', 550],
  ['FIXED', '0.29', 29],
  ['FIXED', '0.001', null],
  ['FIXED', '', null],
])('a cart discount %s "%s" is %s', (type, text, expected) => {
  const discount = parseCartDiscount(type, text);
  expect(discount && (type === 'FIXED' ? discount.amountCents : discount.value)).toBe(expected);
  if (discount) expect(parseCartDiscount(type, cartDiscountText(discount))).toEqual(discount);
});
