import { expect, test } from 'vitest';
import { rowsToSchedule, scheduleToRows, typedTime } from './availabilitySchedule.ts';

/** "Mo 08:00-12:00": the rows that are on, as they are typed; "-" in front of a day that is off. */
const read = (...days: [day: number, from?: string, to?: string][]) =>
  rowsToSchedule(days.map(([day, from = '', to = '']) => ({ day, enabled: true, from, to })));

test('a stored schedule comes out as it was, and a day has one rule', () => {
  const schedule = {
    rules: [{ day: 1, from: '06:30', to: '11:00' }, { day: 6 }, { day: 0, from: '22:00', to: '02:00' }],
  };
  expect(JSON.stringify(rowsToSchedule(scheduleToRows(schedule)))).toBe(JSON.stringify({ schedule }));
  const twice = { rules: [{ day: 0 }, { day: 1 }, { day: 1, from: '10:00', to: '11:00' }, { day: 7 }] };
  expect(rowsToSchedule(scheduleToRows(twice))).toEqual({ schedule: { rules: [{ day: 1 }, { day: 0 }] } });
  for (const nothing of [null, undefined, {}, 'always', { rules: 'always' }])
    expect(rowsToSchedule(scheduleToRows(nothing))).toEqual({ schedule: null });
});

test.for([
  ['08:00', ''],
  ['', '08:00'],
  ['08:00', '08:00'],
  ['08:00', '24:00'],
  ['8:00', '09:00'],
  ['08:60', '09:00'],
])('from "%s" to "%s" is no time to sell', ([from, to]) => {
  expect(read([1], [2, from, to])).toEqual({ error: 'invalid_time' });
});

test('a day that is off may hold anything', () => {
  const rows = scheduleToRows({ rules: [{ day: 2 }] }).map((row) => (row.day === 1 ? { ...row, from: '99' } : row));
  expect(rowsToSchedule(rows)).toEqual({ schedule: { rules: [{ day: 2 }] } });
});

test('the colon comes by itself while a time is typed', () => {
  expect(['1', '12', '123', '12:30', '12:', '900', '1234567'].map(typedTime)).toEqual([
    '1',
    '12',
    '12:3',
    '12:30',
    '12',
    '90:0',
    '12:34',
  ]);
});
