import type { Translate } from '../../i18n/languageStore.ts';
import { textOf } from '../../platform/outsideData.ts';
import { dayOf, type Reservation } from './reservation.ts';

/*
 * Which reservations are new, and what is said of them.
 */

/** The newest first; those without a readable time of making come last. */
export function sortNewReservations(list: readonly Reservation[]): Reservation[] {
  const madeAt = ({ createdAt }: Reservation) => Date.parse(createdAt ?? '') || Number.NEGATIVE_INFINITY;
  const byId = (one: Reservation, other: Reservation) => (one.id < other.id ? -1 : one.id > other.id ? 1 : 0);
  return list
    .filter(({ id }) => typeof id === 'string')
    .sort((one, other) => (madeAt(one) === madeAt(other) ? byId(one, other) : madeAt(other) - madeAt(one)));
}

/** The open requests in a list of all reservations, for a service that keeps no list of new ones. */
export const fallbackNewFromList = (list: readonly Reservation[], firstDay: string): Reservation[] =>
  sortNewReservations(
    list.filter((reservation) => {
      const day = dayOf(reservation);
      return reservation.status === 'PENDING' && (!day || day >= firstDay);
    }),
  );

export interface ReservationAnnouncement {
  /** What counts as announced from now on. */
  ids: string[];
  fresh: Reservation[];
  isNew: boolean;
  total: number;
}

/** What has come since the last look; all of it when there was none. */
export function reservationAnnouncement(
  announced: readonly string[] | null,
  list: readonly Reservation[],
): ReservationAnnouncement {
  const sorted = sortNewReservations(list);
  const fresh = sorted.filter(({ id }) => !announced?.includes(id));
  return { ids: sorted.map(({ id }) => id), fresh, isNew: fresh.length > 0, total: list.length };
}

/** Those that a look at them settles. A request is settled by its answer. */
export const seenableIds = (list: readonly Reservation[]): string[] =>
  list.filter(({ status, posSeenAt }) => status !== 'PENDING' && !posSeenAt).map(({ id }) => id);

/** "7.3." for 7 March. */
export function shortDateOf(reservation: Reservation): string {
  const [, month, day] = /^\d{4}-(\d{2})-(\d{2})$/.exec(dayOf(reservation)) ?? [];
  return day ? `${Number(day)}.${Number(month)}.` : '';
}

export function reservationToastText(fresh: readonly Reservation[], t: Translate): string {
  const [only] = fresh;
  if (!only) return '';
  if (fresh.length > 1) return t('reservation_new_toast_many', { n: fresh.length });
  return t(only.status === 'PENDING' ? 'reservation_request_toast' : 'reservation_new_toast', {
    name: textOf(only.customerName) || '—',
    guests: Math.max(0, Math.round(Number(only.guestCount)) || 0),
    date: shortDateOf(only),
    time: textOf(only.time),
  });
}
