/*
 * Checks how stored texts become screensaver settings, and how the idle watch arms, restarts and
 * ends its timer. The timers are held and run by hand, so no test waits for real seconds.
 */
import { afterEach, expect } from 'vitest';
import { holdTimers } from '../../../fixtures/heldTimers.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { storage } from '../../platform/storage.ts';
import { watchIdle } from './idleWatch.ts';
import { getScreensaverConfig } from './screensaverConfig.ts';

const store = (enabled: string | null, delay: string | null) =>
  storage.change({ pos_screensaver_enabled: enabled, pos_screensaver_delay_sec: delay });

afterEach(() => setClock());

// "3" is below the minimum of 5 and "abc" is no number, so both give 60, while "12.7" is cut to
// 12.
test.for([
  [null, null, true, 60],
  ['true', '5', true, 5],
  ['1', '3', false, 60],
  ['false', 'abc', false, 60],
  ['', '12.7', false, 12],
] as const)(
  'stored "%s" and "%s" mean on: %s, after %i seconds',
  async ([on, delay, enabled, delaySec], { service }) => {
    expect(service).toBeDefined();
    await store(on, delay);
    expect(await getScreensaverConfig()).toEqual({ enabled, delaySec });
  },
);

test('the whole time starts again at each touch, and ends with the lock', async ({ service }) => {
  expect(service).toBeDefined();
  await store('true', '20');
  const timers = holdTimers();
  let resting = false;
  const watch = watchIdle((rests) => {
    resting = rests;
  });
  // The watch arms only after its settings are read, hence the polling.
  await expect.poll(() => [...timers].map(({ ms }) => ms)).toEqual([20_000]);
  const [first] = timers;
  watch.poke();
  expect([...timers].map(({ ms }) => ms)).toEqual([20_000]);
  // An equal duration would also fit an untouched timer; the first one being gone proves the
  // restart.
  expect([...timers]).not.toContain(first);
  for (const { run } of timers) run();
  expect(resting).toBe(true);
  watch.end();
  expect([resting, timers.size]).toEqual([false, 0]);
});
