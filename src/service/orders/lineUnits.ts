import type { OrderLine } from './orderRecord.ts';
import { withoutPriceNotes } from './priceNotes.ts';

/*
 * Which dishes a list of lines holds, and how many of each, whatever they cost and however they are spread over lines.
 */

/** Lines with the same key are the same dish. A discount that came or went makes no other dish of it. */
export const lineKey = (line: OrderLine & { name?: string | null }): string =>
  [line.productName || line.name, withoutPriceNotes(line.optionsText), line.note, line.course, line.measuredQty]
    .map((field) => field || '')
    .join('|');

export const courseOfKey = (key: string): number => Number(key.split('|').at(-2)) || 0;

const unitsOf = ({ quantity }: OrderLine): number => quantity || 1;

/** Units by line key. */
export function aggregate(lines: readonly OrderLine[] | null | undefined): Record<string, number> {
  const units: Record<string, number> = {};
  for (const line of lines ?? []) units[lineKey(line)] = (units[lineKey(line)] ?? 0) + unitsOf(line);
  return units;
}

/** What the units named leave over; the first lines use them up. */
export function linesBeyond(known: Record<string, number>, lines: readonly OrderLine[]): OrderLine[] {
  const left = { ...known };
  return lines.flatMap((line) => {
    const key = lineKey(line);
    const covered = Math.min(left[key] ?? 0, unitsOf(line));
    left[key] = (left[key] ?? 0) - covered;
    return covered < unitsOf(line) ? [{ ...line, quantity: unitsOf(line) - covered }] : [];
  });
}
