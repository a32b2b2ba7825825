/*
 * Checks the helpers for newly arrived reservations: their order, which of them count as new,
 * which a look can settle, and the text that announces them. They work on plain lists, so no
 * service is needed.
 */
import { expect, test } from 'vitest';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { fallbackNewFromList, reservationToastText, seenableIds, sortNewReservations } from './newReservations.ts';
import type { Reservation } from './reservation.ts';

/**
 * The texts expected below are German, so the store has to start in that language.
 */
const { t } = useLanguageStore.getState();
const ids = (list: Reservation[]) => list.map(({ id }) => id);

test('the newest come first, and those that nobody can date last', () => {
  const made = (id: string, createdAt?: string) => ({ id, createdAt });
  const nameless = { createdAt: '2026-11-14T12:00:00Z' } as Reservation;
  // The entry without an id is dropped. "soon" is no date, so "a" ranks with the undated "b", and
  // those two come out by id.
  const list = [made('b'), made('old', '2026-11-01T10:00:00Z'), nameless, made('a', 'soon'), made('new', '2026-11-14')];
  expect(ids(sortNewReservations(list))).toEqual(['new', 'old', 'a', 'b']);
});

test('without a list of new ones, the requests for today and later are new', () => {
  const asked = (id: string, dateKey?: string, status = 'PENDING') => ({ id, dateKey, status });
  const list = [
    asked('undated'),
    asked('past', '2026-11-13'),
    asked('today', '2026-11-14'),
    asked('settled', '2026-11-14', 'CONFIRMED'),
  ];
  // An undated request stays in, but after the dated one.
  expect(ids(fallbackNewFromList(list, '2026-11-14'))).toEqual(['today', 'undated']);
});

test('a request is settled by its answer, not by a look', () => {
  const list = [
    { id: 'asked', status: 'PENDING' },
    { id: 'booked', status: 'CONFIRMED' },
    { id: 'seen', status: 'CONFIRMED', posSeenAt: '2026-11-14T12:00:00Z' },
  ];
  expect(seenableIds(list)).toEqual(['booked']);
});

test('a new reservation is named, several are counted', () => {
  // A count sent as text is still shown, and a missing name becomes a dash.
  const request = { id: 'asked', status: 'PENDING', guestCount: '3' as unknown as number, dateKey: '2026-03-07' };
  expect(reservationToastText([{ ...request, time: '19:00' }], t)).toBe(
    'Neue Reservierungsanfrage: — · 3 Pers. · 7.3. 19:00',
  );
  // The name is trimmed, and the day is taken from date as there is no dateKey.
  const booked = { id: 'booked', status: 'CONFIRMED', customerName: ' Wyss ', guestCount: 5, date: '2026-11-14T00:00' };
  expect(reservationToastText([{ ...booked, time: '18:00' }], t)).toBe(
    'Neue Reservierung: Wyss · 5 Pers. · 14.11. 18:00',
  );
  expect(reservationToastText([request, booked], t)).toBe('2 neue Reservierungen');
  expect(reservationToastText([], t)).toBe('');
});
