import type { Clock } from './clock.ts';

/** For tests against real devices: time and timers run so many times as fast. */
export const quickClock = (times: number): Clock => ({
  now: () => performance.now() * times,
  random: Math.random,
  after: (ms, run) => {
    const timer = setTimeout(run, ms / times);
    return () => clearTimeout(timer);
  },
});
