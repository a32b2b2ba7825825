/*
 * Pins that versions compare place by place as numbers, with missing or non-numeric places
 * counting as 0.
 */
import { expect, test } from 'vitest';
import { isNewerVersion } from './isNewerVersion.ts';

test.each([
  ['3.31', '3.30', true],
  ['3.4', '3.30', false],
  ['3.30.0', '3.30', false],
  ['3.30.1', '3.30', true],
  ['4', '3.30.9', true],
  ['3.30', '3.30.1', false],
  ['3.31-beta', '3.30', true],
  ['next', '0', false],
])('%s against %s: %s', (candidate, current, newer) => {
  expect(isNewerVersion(candidate, current)).toBe(newer);
});
