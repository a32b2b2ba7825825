import type { OrderLine } from '../../service/orders/orderRecord.ts';

/** Lines with the same key are the same dish to the kitchen, whatever they cost. */
export const lineKey = ({ productName, optionsText, note, course, measuredQty }: OrderLine): string =>
  [productName, optionsText, note, course, measuredQty].map((field) => field || '').join('|');

const unitsOf = ({ quantity }: OrderLine): number => quantity || 1;

/** Units by line key. */
export function aggregate(lines: OrderLine[] | null | undefined): Record<string, number> {
  const units: Record<string, number> = {};
  for (const line of lines ?? []) units[lineKey(line)] = (units[lineKey(line)] ?? 0) + unitsOf(line);
  return units;
}

/** What the printed units leave over; the first lines use them up. */
export function unprintedAgainst(printed: Record<string, number>, lines: OrderLine[]): OrderLine[] {
  const left = { ...printed };
  return lines.flatMap((line) => {
    const key = lineKey(line);
    const covered = Math.min(left[key] ?? 0, unitsOf(line));
    left[key] = (left[key] ?? 0) - covered;
    return covered < unitsOf(line) ? [{ ...line, quantity: unitsOf(line) - covered }] : [];
  });
}

/** What this register has printed of an order, by line key. It keeps no record of that yet. */
export const getPrintedSnapshot = async (_orderId: string): Promise<Record<string, number> | null> => null;

/** Notes these lines as all that the kitchen has of the order. */
export const markItemsPrinted = async (_orderId: string, _lines: OrderLine[]): Promise<void> => {};

/** Takes the units of a part that was paid apart off what counts as printed of its ticket. It keeps no record of that yet. */
export const markSplitPaidOff = async (
  _orderId: string,
  _paid: { key: string; qty: number }[],
  _split: { key: string | null; since: number; childOrderId: string | null },
): Promise<'nothing' | 'no_snapshot' | 'already' | 'rebased' | 'reduced'> => 'no_snapshot';

/** The lines that the kitchen does not have yet. Without a record, those count as printed that the caller names. */
export const computeUnprintedItems = async (
  orderId: string,
  lines: OrderLine[],
  printedOtherwise?: OrderLine[],
): Promise<OrderLine[]> => unprintedAgainst((await getPrintedSnapshot(orderId)) ?? aggregate(printedOtherwise), lines);
