import { expect, test } from 'vitest';
import { toCents, typedAmountCents } from './money.ts';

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

test.each([
  ['52,345', 5235],
  [' 12.5 ', 1250],
  ['-3', -300],
  ['', 0],
  ['12.5x', null],
  ['1,250.50', null],
  ['0x10', null],
  ['.', null],
])('"%s" as a whole is %s Rappen', (text, cents) => {
  expect(toCents(text)).toBe(cents);
});
