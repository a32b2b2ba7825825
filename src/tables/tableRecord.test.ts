import { expect, test } from 'vitest';
import { readTables } from './tableRecord.ts';

test('a table is known by a text, as its ticket names it, and has nothing that cannot be shown', () => {
  const reservation = { id: 'r1', guest: { name: 'Ammann' } };
  const sent = [
    { number: 5, room: { de: 'Saal' }, seats: '4', orderTotal: 'x', reservation },
    { number: 'Bar', reservation: 'Ammann' },
    ...[{ number: {} }, { number: null }, null],
  ];
  expect(readTables(sent)).toEqual([
    { number: '5', room: null, seats: 4, orderTotal: null, reservation },
    { number: 'Bar' },
  ]);
});
