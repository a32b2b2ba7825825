import { aggregate, courseOfKey, keyByName, lineKey, linesBeyond } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';

/** Units of dishes by line key. */
export type LineCounts = Readonly<Record<string, number>>;
export type Lines = readonly OrderLine[] | null | undefined;

const counts = (entries: [key: string, units: number][]): Record<string, number> =>
  Object.fromEntries(entries.filter(([, units]) => units > 0));

const countOf = (lines: LineCounts | null | undefined, key: string): number => Number(lines?.[key]) || 0;

/** The lines that the printed units do not cover; the first lines use these up. */
export const unprintedAgainst = (printed: LineCounts | null | undefined, lines: Lines): OrderLine[] =>
  linesBeyond(printed ?? {}, lines ?? []);

/** Whether dishes of an earlier course are among these units. */
export const hasEarlierCourse = (units: LineCounts | null, course: number): boolean =>
  Object.keys(units ?? {}).some((key) => courseOfKey(key) > 0 && courseOfKey(key) < course);

/** The lines as far as the counted units go. */
export const linesWithin = (units: LineCounts, lines: Lines): OrderLine[] =>
  unprintedAgainst(aggregate(unprintedAgainst(units, lines)), lines);

type KeyOf = typeof lineKey | ((line: OrderLine) => string | undefined);

/** The units of the lines without the excepted ones, but never fewer than were counted before. */
export function linesExcept(
  lines: Lines,
  excepted: Lines,
  previous?: LineCounts | null,
  keyOf: KeyOf = lineKey,
): Record<string, number> {
  const off = aggregate(excepted, keyOf);
  return counts(
    Object.entries(aggregate(lines, keyOf)).map(([key, total]) => [
      key,
      Math.max(total - countOf(off, key), Math.min(countOf(previous, key), total)),
    ]),
  );
}

export interface PaidUnits {
  key: string;
  qty: number;
}

/** Takes paid units off, as far as they are there, and says which. */
export function linesPaidOff(lines: LineCounts | null | undefined, paid: readonly PaidUnits[] | null | undefined) {
  const left: Record<string, number> = { ...lines };
  const credited: Record<string, number> = {};
  for (const { key, qty } of paid ?? []) {
    const taken = Math.min(Math.max(0, Math.round(Number(qty)) || 0), countOf(left, key));
    if (!key || taken <= 0) continue;
    credited[key] = countOf(credited, key) + taken;
    left[key] = countOf(left, key) - taken;
    if (!left[key]) delete left[key];
  }
  return { lines: left, credited };
}

/** Adds lines, each at most up to what the cap lines hold of it. */
export function linesPlus(
  base: LineCounts | null | undefined,
  added: Lines,
  cap?: Lines,
  keyOf: KeyOf = lineKey,
): Record<string, number> {
  const next: Record<string, number> = { ...base };
  const most = cap && aggregate(cap, keyOf);
  for (const [key, units] of Object.entries(aggregate(added, keyOf))) {
    const sum = countOf(next, key) + units;
    next[key] = most ? Math.min(sum, countOf(most, key)) : sum;
    if (next[key] <= 0) delete next[key];
  }
  return next;
}

/** The counted units, but never more than the lines hold. */
export function unitsWithin(units: LineCounts, lines: Lines, keyOf: KeyOf = lineKey): Record<string, number> {
  const most = aggregate(lines, keyOf);
  return counts(Object.entries(units).map(([key, count]) => [key, Math.min(count, countOf(most, key))]));
}

/** Units that were counted by the names of dishes, counted as now. */
export function withoutNames(units: LineCounts, lines: Lines): LineCounts {
  const next: Record<string, number> = { ...units };
  for (const [name, key] of new Map((lines ?? []).map((line) => [keyByName(line), lineKey(line)]))) {
    if (name === key || !next[name]) continue;
    next[key] = countOf(next, key) + countOf(next, name);
    delete next[name];
  }
  return next;
}

/** Of each dish as many units as the one that counts more. */
export function moreOf(a: LineCounts, b: LineCounts): Record<string, number> {
  const most: Record<string, number> = { ...a };
  for (const key of Object.keys(b)) most[key] = Math.max(countOf(a, key), countOf(b, key));
  return most;
}

export function sumLines(a: LineCounts | null | undefined, b: LineCounts | null | undefined): Record<string, number> {
  const sum: Record<string, number> = { ...a };
  for (const key of Object.keys(b ?? {})) sum[key] = countOf(sum, key) + countOf(b, key);
  return sum;
}
