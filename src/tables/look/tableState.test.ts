import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import type { TableRecord } from '../tableRecord.ts';
import { heldUntilOf, tableStateOf } from './tableState.ts';

beforeAll(() => void vi.useFakeTimers({ now: new Date('2026-11-14T18:00:00'), toFake: ['Date'] }));
afterAll(() => void vi.useRealTimers());

const at = (time: string) => new Date(`2026-11-14T${time}:00`).toISOString();
const seated = { id: 'booked', status: 'SEATED' as const };

test.each<[string, Omit<TableRecord, 'number'>, string]>([
  ['free', { status: 'free' }, 'free'],
  ['paid, and the guests still sit there', { status: 'free', heldUntil: at('19:10') }, 'occupied'],
  ['the guests should have left', { status: 'free', heldUntil: at('17:59') }, 'free'],
  ['reserved for later', { status: 'reserved' }, 'reserved'],
  ['reserved soon', { status: 'reserved', reservationWithin2h: true }, 'reservedSoon'],
  ['the party is here', { status: 'reserved', reservationWithin2h: true, reservation: seated }, 'occupied'],
  ['free until a party comes', { status: 'free', reservationWithin2h: true, hasUpcomingReservation: true }, 'free'],
  ['out of use', { status: 'closed' }, 'other'],
])('a table looks the same everywhere: %s', (_name, table, state) => {
  expect(tableStateOf({ number: '1', ...table })).toBe(state);
});

test('a table says until when its guests may stay', () => {
  const until = (status: string, heldUntil: string) => heldUntilOf({ number: '8', status, heldUntil });
  expect([until('free', at('19:10')), until('occupied', at('19:10')), until('free', 'soon')]).toEqual([
    '19:10',
    null,
    null,
  ]);
});
