import { expect, test } from 'vitest';
import { centsToStr, parsePriceCents } from './priceText.ts';

test.for([
  ['12,5', 1250],
  [' 7,05 ', 705],
  ['.5', 50],
  ['5.', 500],
  ['1e2', 10000],
  ['0', 0],
  ['-0', 0],
  ['0.125', 13],
  ['1.005', 100],
  ['', null],
  ['  ', null],
  ['.', null],
  ['-1', null],
  ['12a', null],
  ['0x10', null],
  ['Infinity', null],
  ['1e999', null],
  ['1,000.50', null],
  ["1'000", null],
] as const)('the price "%s" is %s Rappen', ([text, cents]) => expect(parsePriceCents(text)).toBe(cents));

test('a price shows with two decimals, none as nothing', () => {
  expect([1250, 5, 0, -150, null, undefined].map(centsToStr)).toEqual(['12.50', '0.05', '0.00', '-1.50', '', '']);
});
