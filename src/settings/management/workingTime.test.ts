import { expect, test } from 'vitest';
import { formatWorkingTime, readWorkingTimes } from './workingTime.ts';

const now = Date.parse('2026-03-02T12:00:00Z');

test.each([
  [
    { summary: [{ staffName: 'Elif', totalMinutes: 59.5 }, { name: 'Noah', minutes: -3 }, { minutes: 5 }] },
    'Elif 1:00 h, Noah 0:00 h',
  ],
  [{ summary: [{ staffName: '', name: 'Luca', totalMinutes: null, minutes: '2295' }] }, 'Luca 38:15 h'],
  [
    {
      summary: [],
      entries: [
        { staffName: 'Elif', clockIn: '2026-03-02T08:00:00Z', clockOut: '2026-03-02T07:00:00Z' },
        { staffName: 'Noah', clockIn: '2026-03-02T11:20:29Z' },
        { staffName: 'Elif', clockIn: '2026-03-02T08:00:00Z', clockOut: '2026-03-02T10:05:00Z' },
        { staffName: 'Noah', clockIn: '2026-03-01T11:00:00Z', clockOut: '2026-03-01T12:00:00Z' },
        { staffName: 'Luca' },
      ],
    },
    'Noah 1:40 h, Elif 2:05 h',
  ],
  [null, ''],
])('%j', (answer, shown) =>
  expect(
    readWorkingTimes(answer, now)
      .map(({ name, minutes }) => `${name} ${formatWorkingTime(minutes)}`)
      .join(', '),
  ).toBe(shown),
);
