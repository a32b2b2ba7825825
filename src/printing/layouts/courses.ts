import type { OrderLine } from '../../service/orders/orderRecord.ts';

/** The course in which a line is served; 0 for none. */
export const courseOf = ({ course }: OrderLine): number => (course && course >= 1 ? Math.floor(course) : 0);

/** The lines course by course; those without one come last. */
export function byCourse(lines: OrderLine[]): [course: number, lines: OrderLine[]][] {
  const courses = [...new Set(lines.map(courseOf))].sort((a, b) => (a || Infinity) - (b || Infinity));
  return courses.map((course) => [course, lines.filter((line) => courseOf(line) === course)]);
}
