/*
 * Pins down the numbers of the plan's geometry: how large a table is drawn, where it stands on the
 * board and when two boxes overlap. The sizes are in points, after the scale of 1.3, while the
 * tables are given in stored units.
 */
import { expect, test } from 'vitest';
import type { TableRecord } from '../tableRecord.ts';
import { overlapOf, tableBox, tableSize } from './tablePlanGeometry.ts';

/**
 * The default board of 980 by 620 units at scale 1.3, spread into the width and height that
 * tableBox takes.
 */
const BOARD = [1274, 806] as const;

// The limit for compact lies at 100 points: 76 × 1.3 = 98.8 is below it, 77 × 1.3 = 100.1 is not.
// A circle of 40 is first raised to 56, hence 72.8.
test.each<[string, object, object]>([
  ['none', {}, { shape: 'square', equalSided: true, width: 130, height: 130, borderRadius: 16, compact: false }],
  ['circle 60', { shape: 'circle', width: 60 }, { width: 78, height: 78, borderRadius: 39, compact: true }],
  ['circle 40', { shape: 'circle', width: 40 }, { width: 72.8, height: 72.8, compact: true }],
  ['square 76', { width: 76 }, { compact: true }],
  ['square 77', { height: 77 }, { compact: false }],
  ['nearly square', { width: 100, height: 100.4 }, { equalSided: true, width: 130, height: 130 }],
  ['not quite square', { width: 100, height: 101 }, { equalSided: false, width: 130, height: 131.3 }],
  ['oval', { shape: 'circle', width: 120, height: 80 }, { shape: 'circle', width: 156, height: 104, borderRadius: 78 }],
  ['rectangle', { shape: 'rectangle' }, { equalSided: false, width: 130, height: 130, borderRadius: 16 }],
  ['bar', { shape: 'bar' }, { shape: 'rectangle', width: 208, height: 93.6 }],
  ['small bar', { shape: 'bar', width: 50, height: 30 }, { width: 93.6, height: 72.8, compact: false }],
  ['size as text', { width: '80' }, { width: 130, height: 130 }],
])('a table is drawn in its size: %s', (_name, table, size) => {
  // Rounded to two decimals, as products with 1.3 are seldom exact.
  const drawn = Object.entries(tableSize(table)).map(([key, value]) => [
    key,
    typeof value === 'number' ? Math.round(value * 100) / 100 : value,
  ]);
  // A row names only the fields it is about; the others may be anything.
  expect(Object.fromEntries(drawn)).toMatchObject(size);
});

test('every table stands on the board, wherever it is said to be', () => {
  const lefts = [0, 50, 100, 150, -10, null, '50'].map(
    (posX) => tableBox({ posX, posY: 50 } as Partial<TableRecord>, ...BOARD).left,
  );
  // A table of 130 can travel 1274 − 130 = 1144, so 50 percent is 572. Past 100 it stops at the
  // edge, and null or text counts as 0.
  expect(lefts).toEqual([0, 572, 1144, 1144, 0, 0, 0]);
  expect(tableBox({ posY: 50 }, ...BOARD).top).toBe(338);
  // 1000 × 1.3 = 1300 is wider than the board, so there is no travel left and it begins at 0.
  expect(tableBox({ shape: 'rectangle', width: 1000, posX: 70 }, ...BOARD).left).toBe(0);
});

test('tables that touch do not overlap', () => {
  const at = (left: number, top = 0) => ({ left, top, width: 130, height: 130 });
  expect(overlapOf(at(0), at(130))).toEqual({ x: 0, y: 130, overlaps: false });
  // An overlap of 0.005 is below the tolerance of 0.01.
  expect(overlapOf(at(0), at(129.995)).overlaps).toBe(false);
  expect(overlapOf(at(0), at(100, 100))).toEqual({ x: 30, y: 30, overlaps: true });
});
