import { every, forwardNow, type Stop } from '../platform/clock.ts';
import { localDay } from '../platform/localDay.ts';

/** By how much the service's clock is ahead of the register's. */
let aheadMs = 0;

/** Takes the time from the `Date` header of an answer. */
export function noteServiceTime(date: string | undefined): void {
  const time = Date.parse(date ?? '');
  if (!Number.isNaN(time)) aheadMs = time - forwardNow();
}

/**
 * What the service's clock shows now, by its latest answer: for times that are compared with those it has noted. The
 * register's own clock may be minutes off, or be set meanwhile.
 */
export const serviceNow = (): number => forwardNow() + aheadMs;

/** Today, or so many days later; before 0 it was earlier. A register whose clock is off shows the lists of today all the same. */
export function dayFromToday(days = 0): string {
  const today = new Date(serviceNow());
  return localDay(new Date(today.getFullYear(), today.getMonth(), today.getDate() + days));
}

const LOOK_EVERY_MS = 20_000;

/** Runs soon after midnight, or once a device that has slept over it wakes up, for a screen that shows today. */
export function onNewDay(run: () => void): Stop {
  let today = dayFromToday();
  return every(LOOK_EVERY_MS, () => {
    const before = today;
    today = dayFromToday();
    if (today !== before) run();
  });
}
