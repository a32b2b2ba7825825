import { afterEach, expect, test } from 'vitest';
import { setClock } from '../../platform/clock.ts';
import { noteServiceTime } from '../serviceClock.ts';
import { formatScheduledDay, formatScheduledFor, isScheduledOrder } from './scheduledOrder.ts';

afterEach(() => setClock());

const t = (key: string) => ({ today: 'heute', tomorrow: 'morgen' })[key] ?? key;
const local = (text: string) => new Date(text).toISOString();

test('the time of a pre-order is named by its calendar day', () => {
  setClock({ now: () => Date.parse('2026-03-28T23:00:00'), random: () => 0, after: () => () => {} });
  const cases = [
    ['2026-03-28T23:30:00', 'heute 23:30'],
    ['2026-03-28T00:15:00', 'heute 00:15'],
    ['2026-03-29T00:15:00', 'morgen 00:15'],
  ] as const;
  expect(cases.map(([time]) => [time, formatScheduledFor(local(time), t)])).toEqual(cases);
  expect(formatScheduledFor(local('2026-03-31T12:00:00'), t)).toMatch(/^Di\.?, 31\.03\. 12:00$/);
  expect(formatScheduledDay(local('2026-03-31T12:00:00'), t)).toMatch(/^Di\.?, 31\.03\.$/);
  expect(formatScheduledFor('bald', t)).toBe('');
});

test('at a register whose clock has passed midnight already, tomorrow is not yet today', () => {
  setClock({ now: () => Date.parse('2026-03-29T01:00:00'), random: () => 0, after: () => () => {} });
  noteServiceTime(new Date('2026-03-28T20:00:00').toUTCString());
  expect(formatScheduledFor(local('2026-03-29T12:00:00'), t)).toBe('morgen 12:00');
});

test('only a valid time makes a pre-order, and the service can take it back', () => {
  const scheduledFor = '2026-03-28T22:30:00Z';
  expect(isScheduledOrder({ id: '1', scheduledFor })).toBe(true);
  expect(isScheduledOrder({ id: '1', scheduledFor, isScheduled: false })).toBe(false);
  expect(isScheduledOrder({ id: '1', scheduledFor: 'bald', isScheduled: true })).toBe(false);
});
