import { afterAll, vi } from 'vitest';

// One process runs many test files, since each new one would load all packages again. What a file changed goes with it.
vi.resetModules();
vi.unstubAllGlobals();
vi.useRealTimers();

const { setTimeout } = globalThis;
const timers = new Set<NodeJS.Timeout>();
globalThis.setTimeout = new Proxy(setTimeout, {
  apply: (start, self, given) => {
    const timer = Reflect.apply(start, self, given);
    timers.add(timer);
    return timer;
  },
});
afterAll(() => {
  timers.forEach(clearTimeout);
  globalThis.setTimeout = setTimeout;
});
