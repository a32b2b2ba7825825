import { expect, test } from 'vitest';
import { customItemButtonCompact } from './customItemButton.ts';

test.each([
  [true, 600, 186, false],
  [true, 600, 210, false],
  [true, 600, 211, true],
  [false, 0, 200, false],
  [true, 600, 0, true],
])('food %s, %i wide with %i taken: compact is %s', (isFood, barWidth, rightClusterWidth, compact) => {
  expect(customItemButtonCompact({ isFood, barWidth, rightClusterWidth })).toBe(compact);
});
