import { createTurns } from '../platform/turns.ts';

/**
 * Works on all printers at once, so that none waits for one that says nothing, and on each one job after the other. Answers
 * in the order of the jobs.
 */
export function sideBySide<Job, Result>(
  jobs: readonly Job[],
  printerOf: (job: Job) => string,
  print: (job: Job) => Promise<Result>,
): Promise<Result[]> {
  const turns = createTurns();
  return Promise.all(jobs.map((job) => turns.take([printerOf(job)], () => print(job))));
}
