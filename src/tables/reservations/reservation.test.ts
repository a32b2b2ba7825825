/*
 * Runs the calculations on single reservations through tables of inputs and expected results. No
 * service is involved: each row is spread over a bare record with an id, and the time is handed
 * in, so the clock of the machine plays no part.
 */
import { expect, test } from 'vitest';
import {
  depositDisplayCents,
  depositStateOf,
  hasElapsed,
  type Reservation,
  visitNumberOf,
  waitMinutesOf,
  wholeReservation,
} from './reservation.ts';

/**
 * Written without a zone, so it is local time, as is the start that hasElapsed puts together; the
 * rows hold in every time zone.
 */
const now = Date.parse('2026-11-14T20:00:00');

test.each<[Partial<Reservation>, string, number]>([
  [{}, 'none', 0],
  [{ depositCents: 5000 }, 'none', 0],
  [{ depositRequestedCents: 2000 }, 'requested', 2000],
  [{ depositRequestedCents: 2000, depositPaidAt: 'now', depositCents: 5000 }, 'paid', 5000],
  [{ depositPaidAt: 'now', depositCents: 5000, depositAppliedCents: 2000 }, 'paid', 3000],
  [{ depositPaidAt: 'now', depositCents: 5000, depositAppliedCents: 5000 }, 'applied', 5000],
  [{ depositPaidAt: 'now', depositCents: 5000, depositAppliedCents: 6000 }, 'applied', 6000],
])('a deposit %j is %s', (fields, state, cents) => {
  const reservation = { id: 'booked', ...fields };
  expect(depositStateOf(reservation)).toBe(state);
  // Applied 2000 of 5000 leaves 3000 and "paid". Applied 6000 would leave -1000, which is held at
  // 0, so the state is "applied" and the applied sum is shown.
  expect(depositDisplayCents(reservation, depositStateOf(reservation))).toBe(cents);
});

test.each<[Partial<Reservation>, number]>([
  [{ waitMinutes: 7.6, createdAt: '2026-11-14T19:00:00' }, 8],
  [{ waitMinutes: -3 }, 0],
  [{ waitingMinutes: 4 }, 4],
  [{ createdAt: '2026-11-14T19:43:10' }, 17],
  [{ createdAt: 'today' }, 0],
  [{}, 0],
])('whoever waits %j has waited %i minutes', (fields, minutes) => {
  // From 19:43:10 to 20:00:00 are 16.83 minutes, rounded to 17. An unreadable createdAt gives NaN,
  // which ends as 0.
  expect(waitMinutesOf({ id: 'waiting', ...fields }, now)).toBe(minutes);
});

test.each<[Partial<Reservation>, boolean]>([
  [{ date: '2026-11-14', time: '18:30', durationMinutes: 80 }, true],
  [{ date: '2026-11-14T00:00:00Z', time: '18:30', durationMinutes: 90 }, false],
  [{ date: '2026-11-14', time: '19:59' }, true],
  [{ date: '2026-11-13', time: 'mittags' }, false],
  [{ date: 'bald', time: '12:00' }, false],
  [{ date: '2026-11-13T23:00:00Z', dateKey: '2026-11-14', time: '20:30' }, false],
  [{}, false],
])('a reservation %j is over: %s', (fields, isOver) => {
  // 18:30 and 80 minutes end at 19:50, which is over; 90 minutes end at 20:00 exactly, which is
  // not yet. wholeReservation must come first, since hasElapsed reads only date: it puts the
  // dateKey of the 14th in place of the 13th.
  expect(hasElapsed(wholeReservation({ id: 'booked', ...fields }), now)).toBe(isOver);
});

test('a guest who was here three times comes for the fourth, and sits there for what now counts as one', () => {
  const numbers = ['CONFIRMED', 'SEATED', 'COMPLETED'].map((status) => visitNumberOf({ visits: 3 }, status));
  expect(numbers).toEqual([4, 3, 3]);
  expect(visitNumberOf({ visits: 0 }, 'SEATED')).toBe(0);
});
