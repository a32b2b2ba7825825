import { expect, test } from 'vitest';
import { tipCentsOf, tipShareCents } from './tipAmount.ts';

test.each([
  ['3,5', 350],
  ['2.50', 250],
  ['.5', 50],
  ['.', 0],
  ['', 0],
  ['1,2,3', 120],
])('a tip typed as "%s" is %i Rappen', (text, cents) => {
  expect(tipCentsOf(text)).toBe(cents);
});

test('a share of the sale goes to the whole Rappen', () => {
  expect([tipShareCents(4735, 10), tipShareCents(1010, 15)]).toEqual([474, 152]);
});
