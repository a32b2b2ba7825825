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
