import { messageOf } from '../../platform/errorMessage.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { labelOf } from './courseBons.ts';
import type { CoursePrintDependencies } from './coursePrintDependencies.ts';
import { categoryPrinters, coursesIn, hasHigherCourse, toCourseSet } from './courseRules.ts';
import type { createFiredCourses, FiredCourseResult } from './firedCourses.ts';
import { kitchenRun } from './kitchenRun.ts';
import { followOthers } from './othersPrint.ts';

export const CATCH_UP_MIN_INTERVAL_MS = 60000;
const MOST_DONE = 500;
const DONE: FiredCourseResult['status'][] = ['printed', 'nothing_to_print', 'printed_elsewhere'];

/** Prints the courses that were called while this register had no connection. */
export function createCourseCatchUp(
  dependencies: CoursePrintDependencies,
  print: ReturnType<typeof createFiredCourses>['maybePrintFiredCourse'],
) {
  const { log, tracker, now } = dependencies;
  let isRunning = false;
  let lastOwnLoad = Number.NEGATIVE_INFINITY;
  /** The state of its ticket at which a course was seen to. */
  const done = new Map<string, string>();

  async function catchUpTicket(ticket: OrderRecord): Promise<number> {
    const { id, status, firedCourses, items, updatedAt } = ticket;
    if (!id || !Array.isArray(firedCourses) || status === 'CANCELLED' || status === 'CANCELED') return 0;
    if (!hasHigherCourse(items)) return 0;
    if (!(await tracker.getSnapshot(id))) return 0;
    const fired = toCourseSet(firedCourses);
    const state = updatedAt ?? '';
    const findMissed = async () =>
      coursesIn(await tracker.getLacking(id, items)).filter(
        (course) => fired.has(course) && done.get(`${id}:${course}`) !== state,
      );
    if (!(await findMissed()).length) return 0;
    // What others have added to a course that was called before, they have printed.
    await kitchenRun(id, (run) => followOthers({ ...ticket, run }));
    let count = 0;
    for (const course of await findMissed()) {
      const result = await print(id, course, { source: 'catchup' });
      if (DONE.includes(result.status)) done.set(`${id}:${course}`, state);
      if (result.status !== 'printed') continue;
      count += 1;
      log(`Nachgeholt: Gang ${course} von Bon ${labelOf(ticket)} (${result.count} Position(en)).`);
    }
    if (done.size > MOST_DONE) done.clear();
    return count;
  }

  /** Answers how many courses it printed. Without the list of open tickets it loads them, at most once a minute. */
  async function catchUpFiredCourses(openTickets?: readonly OrderRecord[]): Promise<number> {
    if (!dependencies.isSplitActive() || isRunning) return 0;
    if (!openTickets && now() - lastOwnLoad < CATCH_UP_MIN_INTERVAL_MS) return 0;
    if (!categoryPrinters(dependencies.getPrinters()).length) return 0;
    isRunning = true;
    let count = 0;
    try {
      if (!(await tracker.hasAny())) return 0;
      if (!openTickets) lastOwnLoad = now();
      for (const ticket of openTickets ?? (await dependencies.loadOpenTickets())) count += await catchUpTicket(ticket);
    } catch (error) {
      log(`Nachhol-Pfad: Bon-Liste nicht ladbar (${messageOf(error)}).`);
    } finally {
      isRunning = false;
    }
    return count;
  }

  return { catchUpFiredCourses };
}
