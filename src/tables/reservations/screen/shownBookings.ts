import type { OwnerAppointment } from '../ownerAppointments.ts';
import { hasElapsed, type Reservation } from '../reservation.ts';
import type { ReservationsState } from './reservationsVisit.ts';

type Shown = Pick<ReservationsState, 'tab' | 'reservations' | 'waitlist' | 'at'>;

const looksAhead = (tab: Shown['tab']): boolean => tab === 'today' || tab === 'upcoming';

/** The reservations of a tab. Who waits for a table stands in the waitlist alone; guests stay listed while they sit here. */
export function shownReservations({ tab, reservations, waitlist, at }: Shown): Reservation[] {
  const waiting = new Set(waitlist.map(({ id }) => id));
  return reservations
    .filter(({ id, status }) => status !== 'WAITLIST' && !waiting.has(id))
    .filter((each) => !looksAhead(tab) || each.status === 'SEATED' || !hasElapsed(each, at));
}

export const shownAppointments = (
  appointments: readonly OwnerAppointment[],
  { tab, at }: Pick<Shown, 'tab' | 'at'>,
): OwnerAppointment[] => appointments.filter((each) => !looksAhead(tab) || !hasElapsed(each, at));
