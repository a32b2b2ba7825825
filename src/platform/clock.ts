/** Ends a timer. */
export type Stop = () => void;

export interface Clock {
  /** Epoch milliseconds. */
  now(): number;
  /** From 0 up to, not including, 1. */
  random(): number;
  after(ms: number, run: () => void): Stop;
  /** Milliseconds since some moment, which nobody can set back. */
  steady?(): number;
}

/** Timers that count beside the page's own, which run up to a minute late while the page is hidden. */
function createPunctualTimers() {
  const worker = new Worker(new URL('./clockWorker.ts', import.meta.url), { type: 'module' });
  const due = new Map<number, () => void>();
  let last = 0;
  worker.onmessage = ({ data: id }: MessageEvent<number>) => due.get(id)?.();
  return (ms: number, run: () => void): Stop => {
    const id = ++last;
    const at = performance.now() + ms;
    const timer = setTimeout(finish, ms);
    // Where a test holds the page's time, the worker's counts for nothing.
    due.set(id, () => {
      if (performance.now() >= at) finish();
    });
    worker.postMessage({ id, ms: ms + 1 });
    function stop() {
      clearTimeout(timer);
      if (due.delete(id)) worker.postMessage({ id });
    }
    function finish() {
      stop();
      run();
    }
    return stop;
  };
}

let punctual: ReturnType<typeof createPunctualTimers> | undefined;

const systemClock: Clock = {
  now: () => Date.now(),
  random: () => Math.random(),
  steady: () => performance.now(),
  after: (ms, run) => {
    if (typeof Worker === 'undefined') {
      const timer = setTimeout(run, ms);
      return () => clearTimeout(timer);
    }
    punctual ??= createPunctualTimers();
    return punctual(ms, run);
  },
};

let clock = systemClock;
/** The moments of the last look at both clocks, and what has passed by then. */
let forward = { wall: 0, steady: 0, at: 0 };

/** Sets time, chance and timers for the whole register; without a clock, the system's again. */
export function setClock(next: Clock = systemClock): void {
  clock = next;
  forward = { wall: 0, steady: 0, at: 0 };
}

export const now = (): number => clock.now();

/**
 * Epoch milliseconds that only run forward, also when somebody sets the device's clock back: for the order of things, and
 * for what has passed between two of them. A device that slept has its sleep counted.
 */
export function forwardNow(): number {
  const [wall, steady] = [clock.now(), clock.steady?.() ?? 0];
  const passed = forward.at ? Math.max(0, wall - forward.wall, steady - forward.steady) : wall;
  forward = { wall, steady, at: forward.at + passed };
  return forward.at;
}
export const random = (): number => clock.random();

/** The system's timers run at once when they are to wait longer. */
const LONGEST_MS = 2 ** 31 - 2;

/** Runs once after the given time. */
export function after(ms: number, run: () => void): Stop {
  if (!(ms > LONGEST_MS)) return clock.after(ms, run);
  let stop = clock.after(LONGEST_MS, () => {
    stop = after(ms - LONGEST_MS, run);
  });
  return () => stop();
}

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
