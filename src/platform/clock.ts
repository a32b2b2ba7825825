/** Ends a timer. */
export type Stop = () => void;

export interface Clock {
  /** Epoch milliseconds. */
  now(): number;
  /** From 0 up to, not including, 1. */
  random(): number;
  after(ms: number, run: () => void): Stop;
}

const systemClock: Clock = {
  now: () => Date.now(),
  random: () => Math.random(),
  after: (ms, run) => {
    const timer = setTimeout(run, ms);
    return () => clearTimeout(timer);
  },
};

let clock = systemClock;

/** Sets time, chance and timers for the whole register; without a clock, the system's again. */
export function setClock(next: Clock = systemClock): void {
  clock = next;
}

export const now = (): number => clock.now();
export const random = (): number => clock.random();

/** Runs once after the given time. */
export const after = (ms: number, run: () => void): Stop => clock.after(ms, run);

/** Runs again and again, first after one period. */
export function every(ms: number, run: () => void): Stop {
  let stop = after(ms, tick);
  function tick() {
    stop = after(ms, tick);
    run();
  }
  return () => stop();
}

export const sleep = (ms: number): Promise<void> => new Promise((resolve) => void after(ms, resolve));
