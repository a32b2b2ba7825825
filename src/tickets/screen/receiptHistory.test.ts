import { expect, test } from 'vitest';
import {
  historyDayText,
  historySearchQuery,
  historySearchTerm,
  stepHistoryDay,
  type TicketsTab,
  ticketsQuery,
} from './receiptHistory.ts';

/** 15 December, in the afternoon. */
const now = new Date(2026, 11, 15, 14, 30).getTime();
const asked = (tab: TicketsTab, daysAgo?: unknown) =>
  Object.fromEntries(new URLSearchParams(ticketsQuery({ tab, lang: 'de', daysAgo, now })));

test.for([
  [undefined, 'older', 2],
  [60, 'older', 60],
  [0, 'newer', undefined],
  [undefined, 'newer', undefined],
  [2, 'newer', 1],
] as const)('from day %s, %s is %s', ([day, direction, next]) => {
  expect(stepHistoryDay(day, direction)).toBe(next);
});

test('a day is asked from midnight to midnight, and open tickets never by day', () => {
  expect(asked('done', 0)).toEqual({
    tab: 'done',
    lang: 'de',
    from: new Date(2026, 11, 15).toISOString(),
    to: new Date(2026, 11, 15, 23, 59, 59, 999).toISOString(),
    date: '2026-12-15',
  });
  expect(asked('bon', 5)).toEqual({ tab: 'bon', lang: 'de', hours: '48' });
  expect([75, -3, 2.7, 'x', undefined].map((day) => asked('done', day).date)).toEqual([
    '2026-10-16',
    '2026-12-15',
    '2026-12-13',
    undefined,
    undefined,
  ]);
  expect(historyDayText(1, 'de', now)).toBe('Mo 14.12.2026');
});

test.for([
  ['12', undefined],
  ['Frau Ammann', 'Frau Ammann'],
  ['T-100 T-101', 'T-101'],
  ['T-100 9', undefined],
  ['  ', undefined],
])('a search for "%s" is one for %s', ([text = '', term]) => {
  expect(historySearchTerm(text)).toBe(term);
});

test('a search of the past is never one of open tickets', () => {
  expect(historySearchQuery({ tab: 'bon', lang: 'fr', term: 'Café & Co' })).toBe(
    'tab=all&lang=fr&hours=1440&search=Caf%C3%A9%20%26%20Co',
  );
});
