import { afterEach, beforeEach, expect, test } from 'vitest';
import { createWorld, type World } from '../../../trial/register/world.ts';
import { setClock, sleep } from '../../platform/clock.ts';
import { createDrainScheduler, type RunSummary } from './drainScheduler.ts';

const failed = { remaining: 1, progressed: false, unreachable: true };
const progress = { remaining: 1, progressed: true, unreachable: false };
const done = { remaining: 0, progressed: true, unreachable: false };
const busy = { remaining: 1, progressed: false, unreachable: false, busy: true };

let world: World;
let begin: number;
beforeEach(() => {
  world = createWorld(1);
  begin = world.now();
  setClock(world);
});
afterEach(() => setClock());

const pass = (seconds: number) => world.until(sleep(seconds * 1000));

/** A scheduler whose runs end as listed, and the seconds at which they began. */
function scheduled(outcomes: RunSummary[], runSeconds = 0) {
  const starts: number[] = [];
  const left = [...outcomes];
  const scheduler = createDrainScheduler({
    run: async () => {
      starts.push((world.now() - begin) / 1000);
      await sleep(runSeconds * 1000);
      const outcome = left.shift();
      if (!outcome) throw new Error('one run too many');
      return outcome;
    },
    pending: () => left.length,
    log: () => {},
  });
  return { scheduler, starts };
}

test.each<[string, RunSummary[], number[]]>([
  ['fail ever later', [failed, failed, failed, failed, failed, progress, done], [0, 10, 30, 70, 130, 190, 193]],
  ['make progress', [progress, progress, failed, done], [0, 3, 6, 16]],
  ['meet an entry that is being sent', [failed, busy, failed, done], [0, 10, 13, 33]],
])('runs that %s', async (_name, outcomes, expected) => {
  const { scheduler, starts } = scheduled(outcomes);
  scheduler.trigger('start');
  await pass(600);
  expect(starts).toEqual(expected);
  expect(scheduler.snapshot()).toEqual({ running: false, timerDueAt: null, failures: 0, stopped: false });
});

test('a new entry waits for the pause that holds, and never delays a run', async () => {
  const { scheduler, starts } = scheduled([failed, failed, failed, done]);
  scheduler.trigger('enqueue');
  await pass(9);
  scheduler.trigger('enqueue');
  await pass(25);
  scheduler.trigger('enqueue');
  await pass(100);
  expect(starts).toEqual([10, 20, 40, 80]);
});

test('the connection back starts a run at once, but not within three seconds of the last', async () => {
  const { scheduler, starts } = scheduled([failed, failed, failed, failed, done]);
  scheduler.trigger('start');
  await pass(1);
  scheduler.trigger('online');
  await pass(5);
  scheduler.trigger('foreground');
  await pass(10.5);
  scheduler.trigger('online');
  await pass(100);
  expect(starts).toEqual([0, 3, 6, 16, 19]);
});

test('a clock that is set back delays nothing', async () => {
  const { scheduler, starts } = scheduled([failed, done]);
  scheduler.trigger('start');
  await pass(1);
  setClock({ ...world, now: () => world.now() - 7_200_000 });
  scheduler.trigger('online');
  await pass(5);
  expect(starts).toEqual([0, 4]);
});

test('what is asked for during a run follows three seconds after it, whatever its outcome', async () => {
  const { scheduler, starts } = scheduled([failed, done], 5);
  scheduler.trigger('start');
  await pass(1);
  scheduler.trigger('online');
  await pass(5);
  expect(scheduler.snapshot().failures).toBe(0);
  await pass(20);
  expect(starts).toEqual([0, 8]);
});

test('a stopped scheduler ends its run and starts no other', async () => {
  const { scheduler, starts } = scheduled([failed, failed], 5);
  scheduler.trigger('start');
  await pass(1);
  const run = scheduler.runNow();
  scheduler.stop();
  await world.until(run);
  scheduler.trigger('online');
  await scheduler.runNow();
  await pass(100);
  expect(starts).toEqual([0]);
});
