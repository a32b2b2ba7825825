import { createCourseBons } from './courseBons.ts';
import { createCourseCatchUp } from './courseCatchUp.ts';
import type { CoursePrintDependencies } from './coursePrintDependencies.ts';
import { createFiredCourses } from './firedCourses.ts';

/** Prints for a kitchen that gets its bons course by course. */
export function createCoursePrintEngine(dependencies: CoursePrintDependencies) {
  const bons = createCourseBons(dependencies);
  const fired = createFiredCourses(dependencies, bons);
  return { ...bons, ...fired, ...createCourseCatchUp(dependencies, fired.maybePrintFiredCourse) };
}
