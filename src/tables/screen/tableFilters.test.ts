import { expect, test } from 'vitest';
import { floorsOf, roomsOf, shownTables, validFilter } from './tableFilters.ts';

const tables = [
  { number: '1' },
  { number: '2', room: 'Terrasse' },
  { number: '21', floor: '1. OG', room: 'Saal' },
  { number: '3', floor: 'EG', room: 'Hauptraum' },
];
const shown = (floor: string | null, room: string | null) =>
  shownTables(tables, validFilter(tables, { floor, room })).map(({ number }) => number);

test('a floor narrows the rooms, and a room that is not on it hides nothing', () => {
  expect([floorsOf(tables), roomsOf(tables, 'EG')]).toEqual([
    ['1. OG', 'EG'],
    ['Hauptraum', 'Terrasse'],
  ]);
  expect([shown(null, null), shown('EG', 'Hauptraum'), shown('1. OG', 'Terrasse'), shown('Keller', null)]).toEqual([
    ['1', '2', '21', '3'],
    ['1', '3'],
    ['21'],
    ['1', '2', '21', '3'],
  ]);
  expect(validFilter(tables, { floor: '1. OG', room: 'Terrasse' })).toEqual({ floor: '1. OG', room: null });
});
