import { wholeCents } from '../../money.ts';
import { type FieldKinds, fieldsOf, withKinds } from '../../platform/outsideData.ts';
import { serviceNow } from '../../service/serviceClock.ts';

/** What the location knows of a guest. */
export interface GuestProfile {
  isVip?: boolean | null;
  isBlocked?: boolean | null;
  visits?: number | null;
  noShows?: number | null;
  allergies?: string | null;
  notes?: string | null;
}

export type ReservationStatus = 'PENDING' | 'WAITLIST' | 'CONFIRMED' | 'SEATED' | 'NO_SHOW' | 'CANCELLED' | 'COMPLETED';

/** A reservation as the service lists it. */
export interface Reservation {
  id: string;
  /** "PENDING": a guest has asked, and waits for the answer. */
  status?: ReservationStatus | (string & {}) | null;
  /** Empty for guests who came without one. */
  customerName?: string | null;
  customerPhone?: string | null;
  /** The day, perhaps with a time behind it that says nothing. */
  date?: string | null;
  /** The day alone; newer services send it. */
  dateKey?: string | null;
  /** "18:30". */
  time?: string | null;
  durationMinutes?: number | null;
  guestCount?: number | null;
  tableNumber?: string | null;
  /** The guest's own or the staff's, about this visit. */
  notes?: string | null;
  /** The ticket that was opened for it. */
  orderId?: string | null;
  createdAt?: string | null;
  /** When somebody at a register has taken note of it. */
  posSeenAt?: string | null;
  /** How long a guest has waited for a table, as the service counts it. */
  waitMinutes?: number | null;
  waitingMinutes?: number | null;
  isGroupRequest?: boolean | null;
  groupMenuName?: string | null;
  groupMenuPricePerPersonCents?: number | null;
  depositRequestedCents?: number | null;
  /** Paid online, and what of it has paid an order already. */
  depositCents?: number | null;
  depositAppliedCents?: number | null;
  depositPaidAt?: string | null;
  guest?: GuestProfile | null;
}

const GUEST: FieldKinds<GuestProfile> = { visits: 'number', noShows: 'number', allergies: 'string', notes: 'string' };

const RESERVATION: FieldKinds<Reservation> = {
  id: 'string',
  status: 'string',
  customerName: 'string',
  customerPhone: 'string',
  date: 'string',
  dateKey: 'string',
  time: 'string',
  durationMinutes: 'number',
  guestCount: 'number',
  tableNumber: 'string',
  notes: 'string',
  orderId: 'string',
  createdAt: 'string',
  posSeenAt: 'string',
  waitMinutes: 'number',
  waitingMinutes: 'number',
  groupMenuName: 'string',
  groupMenuPricePerPersonCents: 'number',
  depositRequestedCents: 'number',
  depositCents: 'number',
  depositAppliedCents: 'number',
  depositPaidAt: 'string',
};

/** A reservation as it was sent; what cannot be read in it counts as absent. */
export function wholeReservation(sent: Reservation): Reservation {
  const read = withKinds(sent, RESERVATION);
  return {
    ...read,
    // As a time it may begin on the day before: midnight here is 23:00 elsewhere.
    ...(read.dateKey && { date: read.dateKey }),
    guest: withKinds(fieldsOf(sent.guest) as GuestProfile, GUEST),
  };
}

/** The day of a reservation, "2026-03-07"; empty without any. */
export const dayOf = ({ dateKey, date }: Reservation): string => String(dateKey || date || '').slice(0, 10);

/** The guest has come. */
const HERE: readonly unknown[] = ['SEATED', 'COMPLETED'];

/** Which visit of the guest it is; 0 for a first one, which nobody needs to be told of. */
export function visitNumberOf(guest: GuestProfile | null | undefined, status: Reservation['status']): number {
  const visits = Number(guest?.visits) || 0;
  if (visits <= 0) return 0;
  // The service counts a visit as soon as the guest is seated.
  return HERE.includes(status) ? Math.max(1, visits) : visits + 1;
}

/** Whether staff should know something about the guest. */
export const guestHasBadge = (guest: GuestProfile | null | undefined): boolean =>
  !!guest &&
  (guest.isVip === true ||
    guest.isBlocked === true ||
    Number(guest.visits) > 0 ||
    Number(guest.noShows) > 0 ||
    !!guest.allergies ||
    !!guest.notes);

const isCount = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

/** Minutes that a guest has waited for a table: the service's word, else since the guest was noted. */
export function waitMinutesOf(reservation: Reservation, at = serviceNow()): number {
  const { waitMinutes, waitingMinutes, createdAt } = reservation;
  const minutes = [waitMinutes, waitingMinutes].find(isCount) ?? (at - Date.parse(createdAt ?? '')) / 60_000;
  return Math.max(0, Math.round(minutes)) || 0;
}

/** Its time is over. What has no readable time never ends by itself. */
export function hasElapsed({ date, time, durationMinutes }: Reservation, at = serviceNow()): boolean {
  const [, hours, minutes] = /^(\d{1,2}):(\d{2})$/.exec(time ?? '') ?? [];
  if (!hours) return false;
  const start = Date.parse(`${String(date ?? '').slice(0, 10)}T${hours.padStart(2, '0')}:${minutes}:00`);
  return start + (Number(durationMinutes) || 0) * 60_000 < at;
}

export type DepositState = 'none' | 'requested' | 'paid' | 'applied';

/** What is left of a paid deposit. */
export const depositOpenCents = ({ depositCents, depositAppliedCents, depositPaidAt }: Reservation): number =>
  depositPaidAt ? Math.max(0, wholeCents(depositCents) - wholeCents(depositAppliedCents)) : 0;

export function depositStateOf(reservation: Reservation | null | undefined): DepositState {
  if (!reservation) return 'none';
  if (reservation.depositPaidAt) return depositOpenCents(reservation) > 0 ? 'paid' : 'applied';
  return wholeCents(reservation.depositRequestedCents) > 0 ? 'requested' : 'none';
}

/** The amount that stands beside a deposit's state. */
export function depositDisplayCents(reservation: Reservation, state: DepositState): number {
  const { depositRequestedCents, depositAppliedCents, depositCents } = reservation;
  const amounts: Record<DepositState, number> = {
    none: 0,
    requested: wholeCents(depositRequestedCents),
    paid: depositOpenCents(reservation),
    applied: wholeCents(depositAppliedCents ?? depositCents),
  };
  return amounts[state];
}
