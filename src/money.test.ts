import { expect, test } from 'vitest';
import { typedAmountCents } from './money.ts';

test.each([
  ['3,5', 350],
  ['2.50', 250],
  ['.5', 50],
  ['.', 0],
  ['', 0],
  ['1,2,3', 120],
  ['1,250.50', 125050],
  ['1.250,50', 125050],
])('"%s" is typed for %i Rappen', (text, cents) => {
  expect(typedAmountCents(text)).toBe(cents);
});
