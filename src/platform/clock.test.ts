/*
 * Checks that a wait far above the system timers' limit of 2147483646 ms does not fire within 50
 * real milliseconds.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { expect, test, vi } from 'vitest';
import { after } from './clock.ts';

test('a register that is to lock after months of rest does not lock at once', async () => {
  const lock = vi.fn();
  const stop = after(100_000_000_000, lock);
  await pause(50);
  stop();
  expect(lock).not.toHaveBeenCalled();
});
