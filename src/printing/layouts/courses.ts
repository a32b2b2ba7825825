import type { Translate } from '../../i18n/languageStore.ts';

interface Served {
  course?: number | null | undefined;
}

/** The course in which a line is served; 0 for none. */
export const courseOf = ({ course }: Served): number => (course && course >= 1 ? Math.floor(course) : 0);

/** The lines course by course; those without one come last. */
export function byCourse<Line extends Served>(lines: Line[]): [course: number, lines: Line[]][] {
  const courses = [...new Set(lines.map(courseOf))].sort((a, b) => (a || Infinity) - (b || Infinity));
  return courses.map((course) => [course, lines.filter((line) => courseOf(line) === course)]);
}

/**
 * The same, each group with what stands above it on a receipt; nothing where no line has a course. Without a heading of
 * their own, lines without a course would seem to come with the last one.
 */
export function underHeadings<Line extends Served>(lines: Line[], t: Translate): [heading: string, lines: Line[]][] {
  const groups = byCourse(lines);
  const headingOf = (course: number) => (course ? t('course_number', { n: course }) : t('kitchen_course_none'));
  return groups.map(([course, served]) => [course || groups.length > 1 ? `--- ${headingOf(course)} ---` : '', served]);
}
