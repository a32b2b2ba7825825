import { aggregate, courseOfKey, linesBeyond } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';

/** Units of dishes by line key. */
export type LineCounts = Readonly<Record<string, number>>;
export type Lines = readonly OrderLine[] | null | undefined;

/** The lines that the printed units do not cover; the first lines use these up. */
export const unprintedAgainst = (printed: LineCounts | null | undefined, lines: Lines): OrderLine[] =>
  linesBeyond(printed ?? {}, lines ?? []);

/** The lines as far as the counted units go. */
export const linesWithin = (units: LineCounts, lines: Lines): OrderLine[] =>
  unprintedAgainst(aggregate(unprintedAgainst(units, lines)), lines);

/** What the first count has more than the other. */
export const countsBeyond = (units: LineCounts, others: LineCounts): LineCounts =>
  Object.fromEntries(Object.entries(units).map(([key, count]) => [key, Math.max(0, count - (others[key] ?? 0))]));

/** Whether dishes of an earlier course are among these units. */
export const hasEarlierCourse = (units: LineCounts | null, course: number): boolean =>
  Object.keys(units ?? {}).some((key) => courseOfKey(key) > 0 && courseOfKey(key) < course);
