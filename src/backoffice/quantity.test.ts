import { expect, test } from 'vitest';
import { fmtDelta, fmtQty } from './quantity.ts';

test.each([
  [3, 'Stk', '3 Stk'],
  [2.5, 'kg', '2.5 kg'],
  [0.1 + 0.2, null, '0.3'],
  [1.9996, null, '2'],
  [-0.0001, null, '0'],
  ['1.250', null, '1.25'],
  [12000, null, '12000'],
  ['viel', null, '0'],
  [undefined, null, '0'],
])('%s %s is shown as "%s"', (quantity, unit, text) => {
  expect(fmtQty(quantity, unit)).toBe(text);
});

test('a change has a sign unless it is none', () => {
  expect([2, 0, -1.5].map(fmtDelta)).toEqual(['+2', '0', '-1.5']);
});
