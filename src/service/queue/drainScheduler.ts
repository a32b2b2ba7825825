import { after, now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';

/** Pause after the first, second, third and every further failed run in a row. */
export const RETRY_DELAYS_MS = [10000, 20000, 40000, 60000];
/** Least time between the starts of two runs on a trigger, and the pause before a run that was asked for during another. */
export const MIN_GAP_MS = 3000;
/** Pause after a run that made progress, or that met an entry which another send held. */
export const PROGRESS_DELAY_MS = 3000;

export interface RunSummary {
  /** Entries that the next run would send. */
  remaining: number;
  /** Something was sent, parked or dropped. */
  progressed: boolean;
  /** The run ended early: the service gave no answer, or an entry has to wait. */
  unreachable: boolean;
  /** The run ended on an entry that is being sent elsewhere. */
  busy?: boolean;
}

export type DrainReason = 'start' | 'online' | 'foreground' | 'enqueue';

export interface DrainScheduler {
  trigger: (reason: DrainReason) => void;
  /** Runs now, or joins the run under way; completes with it. */
  runNow: () => Promise<void>;
  stop: () => void;
  snapshot: () => { running: boolean; timerDueAt: number | null; failures: number; stopped: boolean };
}

export const retryDelayMs = (failures: number): number =>
  RETRY_DELAYS_MS[Math.min(Math.max(failures, 1), RETRY_DELAYS_MS.length) - 1] as number;

/** Decides when the queue is sent: soon after good news, ever later while runs fail, never twice at a time. */
export function createDrainScheduler({
  run,
  pending,
  log,
}: {
  run: () => Promise<RunSummary>;
  /** The number of entries that a run would send. */
  pending: () => number;
  log: (message: string, detail?: string) => void;
}): DrainScheduler {
  let running: Promise<void> | undefined;
  let timer: { dueAt: number; stop: () => void } | undefined;
  let failures = 0;
  let lastStart: number | undefined;
  let rerun = false;
  let stopped = false;

  const cancelTimer = () => {
    timer?.stop();
    timer = undefined;
  };

  /** A new demand never postpones a run that is due earlier. */
  const setTimer = (delayMs: number) => {
    const dueAt = now() + Math.max(0, delayMs);
    if (timer && timer.dueAt <= dueAt) return;
    cancelTimer();
    const stop = after(dueAt - now(), () => {
      timer = undefined;
      void start();
    });
    timer = { dueAt, stop };
  };

  function start(): Promise<void> {
    if (stopped) return Promise.resolve();
    if (running) return running;
    cancelTimer();
    if (pending() === 0) {
      failures = 0;
      return Promise.resolve();
    }
    lastStart = now();
    running = runOnce().then((summary) => {
      running = undefined;
      if (!stopped) plan(summary);
    });
    return running;
  }

  async function runOnce(): Promise<RunSummary> {
    try {
      return await run();
    } catch (error) {
      log('Sendelauf abgebrochen', messageOf(error));
      return { remaining: pending(), progressed: false, unreachable: true };
    }
  }

  function plan({ remaining, progressed, unreachable, busy }: RunSummary) {
    const again = rerun;
    rerun = false;
    if (busy && !unreachable && !progressed) {
      if (remaining > 0) setTimer(PROGRESS_DELAY_MS);
      return;
    }
    const wentWell = progressed && !unreachable;
    failures = wentWell || again || remaining === 0 ? 0 : failures + 1;
    if (remaining === 0) cancelTimer();
    else if (again) setTimer(MIN_GAP_MS);
    else setTimer(wentWell ? PROGRESS_DELAY_MS : retryDelayMs(failures));
  }

  return {
    trigger: (reason) => {
      if (stopped) return;
      if (reason === 'enqueue') {
        if (!running && !timer) setTimer(retryDelayMs(failures));
        return;
      }
      failures = 0;
      // A clock that was set back since then counts as no time passed.
      const sinceLastStart = lastStart === undefined ? Number.POSITIVE_INFINITY : Math.max(0, now() - lastStart);
      if (running) rerun = true;
      else if (sinceLastStart < MIN_GAP_MS) setTimer(MIN_GAP_MS - sinceLastStart);
      else void start();
    },
    runNow: () => {
      if (stopped) return Promise.resolve();
      failures = 0;
      return start();
    },
    stop: () => {
      stopped = true;
      cancelTimer();
    },
    snapshot: () => ({ running: running !== undefined, timerDueAt: timer?.dueAt ?? null, failures, stopped }),
  };
}
