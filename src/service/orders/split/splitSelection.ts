import { amountOf, wholeCents } from '../../../money.ts';
import { filledText } from '../../../platform/outsideData.ts';
import { lineGrossCents } from '../lineGross.ts';
import type { OrderLine } from '../orderRecord.ts';

/*
 * One guest pays some lines of a bill, or some units of a line. What the parts of a line cost adds up to the line.
 */

/** A line of a ticket of which a split bill pays some units. */
export interface SplitSelectionEntry {
  /** Position of the line in the ticket's `items`. */
  index: number;
  qty: number;
  itemId: string | null;
  /** The line's quantity when the part was chosen. */
  quantityBefore: number;
}

type Lines = readonly OrderLine[] | null | undefined;

const unitsOf = (line: OrderLine): number => Math.max(1, wholeCents(line.quantity));

/** What was chosen, by line, from the units chosen at each position. */
export const buildSplitSelection = (lines: Lines, chosen: ReadonlyMap<number, number>): SplitSelectionEntry[] =>
  [...chosen]
    .flatMap(([index, units]) => {
      const line = lines?.[index];
      const qty = wholeCents(units);
      if (!line || qty < 1) return [];
      const quantityBefore = unitsOf(line);
      return [{ index, qty: Math.min(qty, quantityBefore), itemId: filledText(line.id), quantityBefore }];
    })
    .sort((a, b) => a.index - b.index);

/** What so many units of a line cost. */
export function splitPartGrossCents(line: OrderLine, quantity: number): number {
  const grossCents = lineGrossCents(line);
  const units = unitsOf(line);
  return quantity >= units ? grossCents : Math.min(grossCents, Math.round(grossCents / units) * quantity);
}

export const selectionTotalCents = (lines: Lines, selection: readonly SplitSelectionEntry[]): number =>
  selection.reduce((sum, { index, qty }) => {
    const line = lines?.[index];
    return line ? sum + splitPartGrossCents(line, qty) : sum;
  }, 0);

/** The chosen units as lines of their own, which add up to the Rappen: where units do not share evenly, some cost one more. */
export const buildSplitCartItems = (lines: Lines, selection: readonly SplitSelectionEntry[]): OrderLine[] =>
  selection.flatMap(({ index, qty }) => {
    const line = lines?.[index];
    if (!line) return [];
    if (amountOf(line.measuredQty) > 0) return [line];
    const partCents = splitPartGrossCents(line, qty);
    const unitCents = Math.floor(partCents / qty);
    const dearer = partCents - unitCents * qty;
    const { itemDiscount: _, overrideUnitCents: __, ...plain } = line;
    const units = (id: string, quantity: number, unitBasePriceCents: number): OrderLine => {
      const cents = unitBasePriceCents * quantity;
      // The tax of used goods tells what they cost the shop, so a part carries no more than its own.
      const lineTaxCents = wholeCents((amountOf(line.lineTaxCents) * quantity) / unitsOf(line));
      return {
        ...plain,
        id,
        quantity,
        unitBasePriceCents,
        lineGrossCents: cents,
        lineSubtotalCents: cents,
        lineTaxCents,
      };
    };
    const id = line.id ?? '';
    return [units(id, qty - dearer, unitCents), ...(dearer > 0 ? [units(`${id}#r`, dearer, unitCents + 1)] : [])];
  });

export const coversWholeTicket = (lines: Lines, selection: readonly SplitSelectionEntry[]): boolean =>
  !!lines?.length &&
  lines.every((line, at) => (selection.find(({ index }) => index === at)?.qty ?? 0) >= unitsOf(line));
