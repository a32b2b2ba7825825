import { setClock } from './clock.ts';

export interface HeldTimer {
  ms: number;
  /** Answers the work's own promise, if it has one. */
  run: () => unknown;
}

/** For tests: each timer waits here until the test runs it or the register ends it. `setClock()` lets them go again. */
export function holdTimers(now: () => number = Date.now): Set<HeldTimer> {
  const timers = new Set<HeldTimer>();
  setClock({
    now,
    random: Math.random,
    after: (ms, run) => {
      const timer = {
        ms,
        run: () => {
          timers.delete(timer);
          return run() as unknown;
        },
      };
      timers.add(timer);
      return () => timers.delete(timer);
    },
  });
  return timers;
}
