import { assert, integer, property, uniqueArray } from 'fast-check';
import { expect, test } from 'vitest';
import type { OrderLine } from '../orderRecord.ts';
import {
  buildSplitCartItems,
  buildSplitSelection,
  coversWholeTicket,
  selectionTotalCents,
  splitPartGrossCents,
} from './splitSelection.ts';

const line = (quantity: number, lineGrossCents: number, fields: OrderLine = {}): OrderLine => ({
  id: 'l',
  quantity,
  lineGrossCents,
  ...fields,
});
const unitsOf = (lines: OrderLine[]) =>
  lines.map(({ id, quantity, unitBasePriceCents }) => `${id} ${quantity}x${unitBasePriceCents}`);

test.each<[OrderLine, number, string[]]>([
  [line(3, 1000), 3, ['l 2x333', 'l#r 1x334']],
  [line(4, 1000), 3, ['l 3x250']],
  [line(2, 999), 1, ['l 1x500']],
  [line(2, 999), 2, ['l 1x499', 'l#r 1x500']],
  [line(3, 1001), 2, ['l 2x334']],
  [line(3, 0, { lineSubtotalCents: 900 }), 3, ['l 3x0']],
  [{ id: 'l', quantity: 0, lineSubtotalCents: 900, lineTaxCents: 81 }, 7, ['l 1x981']],
])('%o in parts of %i', (stored, units, parts) => {
  const selection = buildSplitSelection([stored], new Map([[0, units]]));
  const items = buildSplitCartItems([stored], selection);
  expect(unitsOf(items)).toEqual(parts);
  expect(selectionTotalCents(items, buildSplitSelection(items, new Map(items.map((_, at) => [at, 99]))))).toBe(
    selectionTotalCents([stored], selection),
  );
});

test('what is measured is paid whole, and a discount is in the price of the part', () => {
  const cheese = line(1, 866, { measuredQty: 0.347, unitBasePriceCents: 2490 });
  const wine = line(3, 1000, { itemDiscount: { type: 'PERCENTAGE', value: 10 }, overrideUnitCents: 5 });
  const selection = buildSplitSelection(
    [cheese, wine],
    new Map([
      [1, 1],
      [0, 1],
    ]),
  );
  const items = buildSplitCartItems([cheese, wine], selection);
  expect(items[0]).toBe(cheese);
  expect(items[1]).not.toHaveProperty('itemDiscount');
  expect(items[1]).not.toHaveProperty('overrideUnitCents');
});

test('a choice names lines that are there, in their order, with at most their units', () => {
  const lines = [line(3, 900), line(1, 500, { id: '' }), line(2, 800)];
  const chosen = new Map([
    [2, 1],
    [1, Number.NaN],
    [0, 5],
    [7, 1],
  ]);
  expect(buildSplitSelection(lines, chosen)).toEqual([
    { index: 0, qty: 3, itemId: 'l', quantityBefore: 3 },
    { index: 2, qty: 1, itemId: 'l', quantityBefore: 2 },
  ]);
  expect(coversWholeTicket([], [])).toBe(false);
  expect(coversWholeTicket(lines, buildSplitSelection(lines, chosen))).toBe(false);
  expect(
    coversWholeTicket(
      lines,
      buildSplitSelection(
        lines,
        new Map([
          [0, 3],
          [1, 1],
          [2, 2],
        ]),
      ),
    ),
  ).toBe(true);
});

test('a part never costs more than its line', () => {
  assert(
    property(
      integer({ min: 1, max: 20 }),
      integer({ min: 0, max: 50_000 }),
      uniqueArray(integer({ min: 1, max: 20 })),
      (units, cents, parts) => {
        for (const part of parts) expect(splitPartGrossCents(line(units, cents), part)).toBeLessThanOrEqual(cents);
      },
    ),
  );
});
