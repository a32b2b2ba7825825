import { aggregate, linesBeyond } from '../../service/orders/lineUnits.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';

/** Units of dishes by line key. */
export type LineCounts = Readonly<Record<string, number>>;
export type Lines = readonly OrderLine[] | null | undefined;

/** The lines that the printed units do not cover; the first lines use these up. */
export const unprintedAgainst = (printed: LineCounts | null | undefined, lines: Lines): OrderLine[] =>
  linesBeyond(printed ?? {}, lines ?? []);

const countOf = (lines: LineCounts | null | undefined, key: string): number => Number(lines?.[key]) || 0;

/** The units of the lines without the excepted ones, but never fewer than were counted before. */
export function linesExcept(lines: Lines, excepted: Lines, previous?: LineCounts | null): LineCounts {
  const off = aggregate(excepted);
  const kept = Object.entries(aggregate(lines)).map(([key, total]): [string, number] => [
    key,
    Math.max(total - countOf(off, key), Math.min(countOf(previous, key), total)),
  ]);
  return Object.fromEntries(kept.filter(([, units]) => units > 0));
}

/** Takes units off, as far as they are there, and says which. */
export function linesPaidOff(
  lines: LineCounts | null | undefined,
  paid: readonly { key: string; qty: number }[] | null | undefined,
) {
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
export function linesPlus(base: LineCounts | null | undefined, added: Lines, cap?: Lines): LineCounts {
  const next: Record<string, number> = { ...base };
  const most = cap && aggregate(cap);
  for (const [key, units] of Object.entries(aggregate(added))) {
    const sum = countOf(next, key) + units;
    next[key] = most ? Math.min(sum, countOf(most, key)) : sum;
    if (next[key] <= 0) delete next[key];
  }
  return next;
}

export function sumLines(a: LineCounts | null | undefined, b: LineCounts | null | undefined): LineCounts {
  const sum: Record<string, number> = { ...a };
  for (const key of Object.keys(b ?? {})) sum[key] = countOf(sum, key) + countOf(b, key);
  return sum;
}
