import { useLanguageStore } from '../../../i18n/languageStore.ts';
import type { TextParameters } from '../../../i18n/texts.ts';
import { showAlert } from '../../../platform/notices.ts';
import { titleWith } from '../../../platform/unreadNotices.ts';
import { errorCodeOf } from '../../../service/apiFailure.ts';
import { isOutcomeOpen, isSurelyRefused } from '../../../service/openChoices.ts';
import { seenableIds } from '../newReservations.ts';
import { fetchOwnerAppointments, setAppointmentStatus } from '../ownerAppointments.ts';
import type { Reservation } from '../reservation.ts';
import { reservationFailureText, tellReservationError } from '../reservationErrors.ts';
import {
  type CounterProposal,
  createWalkIn,
  fetchReservations,
  markAllReservationsSeen,
  markReservationSeen,
  notifyTableReady,
  seatReservation,
  sendCounterProposal,
  setReservationStatus,
} from '../reservationService.ts';
import { statusLabel } from '../reservationStatus.ts';
import { refreshReservationsNew } from '../reservationsNew.ts';
import { useReservationsStore } from '../reservationsStore.ts';
import { formatBookingDay } from './bookingDay.ts';
import type { CounterDialog, ReservationsVisit, WalkInDialog } from './reservationsVisit.ts';

/*
 * What staff do with the guests who are expected, wait or have come.
 */

const text = (key: string, parameters?: TextParameters) => useLanguageStore.getState().t(key, parameters);

/** Says why it did not work, and lists anew what somebody else may have changed. */
export function showError(error: unknown, visit: ReservationsVisit, tableNumber?: string | null, about?: string): void {
  if (tellReservationError(error, tableNumber, about) || isOutcomeOpen(error)) visit.reload();
}

const QUESTION_KEYS: Readonly<Record<string, string>> = {
  reservations_confirm: 'reservations_ask_confirm',
  reservations_reject: 'reservations_ask_reject',
  reservations_cancel_reservation: 'reservations_ask_cancel',
  reservations_no_show: 'reservations_ask_no_show',
  reservations_complete: 'reservations_ask_complete',
};

interface Booking {
  customerName?: string | null;
  date?: string | null;
  time?: string | null;
}

/** Asks before a status changes: nobody takes that back. */
export function confirmStep(
  { customerName, date, time }: Booking,
  labelKey: string,
  run: () => void,
  isBad = false,
): void {
  const label = text(labelKey);
  const guest = [customerName || text('reservations_walkin_title'), formatBookingDay(date), time];
  showAlert(label, text(QUESTION_KEYS[labelKey] ?? labelKey, { guest: guest.filter(Boolean).join(', ') }), [
    { label: text('back'), kind: 'cancel' },
    { label, onPress: run, ...(isBad && { kind: 'destructive' }) },
  ]);
}

type Listed = Pick<Reservation, 'id' | 'status' | 'date' | 'dateKey'>;

/**
 * Whether another register has decided about it while somebody did so here: else the one would turn away guests whom the
 * other has just told to come. Without an answer the service decides.
 */
async function isDecided(shown: Listed, fetchDay: (days: { date: string }) => Promise<readonly Listed[] | null>) {
  const date = (shown.dateKey || shown.date)?.slice(0, 10);
  const list = date ? await fetchDay({ date }).catch(() => null) : null;
  const now = list?.find(({ id }) => id === shown.id);
  return now !== undefined && now.status !== shown.status;
}

export const handleReservationStatus = (
  reservation: Reservation,
  status: string,
  visit: ReservationsVisit,
): Promise<void> =>
  visit.act(reservation.id, status, async () => {
    try {
      if (await isDecided(reservation, fetchReservations))
        showAlert(text('error'), text('reservations_err_invalid_status_transition'));
      else await setReservationStatus(reservation.id, status);
      visit.reload();
    } catch (error) {
      showError(error, visit);
    }
  });

/** Without a table the guests get the one that is reserved for them, if any. */
export const seatGuests = (
  { id }: Reservation,
  tableNumber: string | null,
  visit: ReservationsVisit,
): Promise<void> => {
  visit.close();
  return visit.act(id, 'seat', async () => {
    try {
      await seatReservation(id, tableNumber);
      visit.reload();
    } catch (error) {
      showError(error, visit, tableNumber);
    }
  });
};

/** The service tells the guest that a table is free. */
export const handleNotifyTableReady = ({ id }: Reservation, visit: ReservationsVisit): Promise<void> =>
  visit.act(id, 'notify', async () => {
    try {
      await notifyTableReady(id);
      showAlert(text('reservations_waitlist_notified'));
    } catch (error) {
      showError(error, visit);
    }
  });

export interface WalkInEntry {
  guests: string;
  name: string;
  phone: string;
  table: string | null;
}

export async function handleWalkInSubmit(
  form: WalkInEntry,
  dialog: WalkInDialog,
  visit: ReservationsVisit,
): Promise<void> {
  const { guests, name, phone, table } = form;
  const guestCount = Number.parseInt(guests, 10);
  if (!(guestCount >= 1)) return showAlert(text('error'), text('reservations_walkin_guests_invalid'));
  const typed = { guestCount, customerName: name.trim(), customerPhone: phone.trim(), tableNumber: table };
  const walkIn = dialog.unclear ?? typed;
  /** Once the form has closed, staff may have the next party before them. */
  const partyLeft = () => {
    if (visit.store.getState().dialog === dialog) return '';
    const { customerName, guestCount: count } = walkIn;
    return [customerName, text('reservations_guests_count', { count })].filter(Boolean).join(', ');
  };
  await visit.act(dialog.party, 'walkIn', async () => {
    try {
      const { status, tableNumber } = (await createWalkIn(walkIn, dialog.party)) ?? {};
      const results: Record<string, string> = {
        SEATED: text('reservations_walkin_result_seated', { table: tableNumber || table || '—' }),
        WAITLIST: text('reservations_walkin_result_waitlist'),
      };
      const { t } = useLanguageStore.getState();
      const title = titleWith(t('reservations_walkin_title'), partyLeft());
      visit.close(dialog);
      showAlert(title, results[status ?? ''] ?? statusLabel(status, t));
      visit.reload();
    } catch (error) {
      const isUnclear = !isSurelyRefused(error, !!dialog.unclear);
      const about = partyLeft();
      visit.change(dialog, { ...dialog, unclear: isUnclear ? walkIn : undefined });
      showError(error, visit, table, about);
    }
  });
}

export const handleSendCounterProposal = (
  proposal: CounterProposal,
  dialog: CounterDialog,
  visit: ReservationsVisit,
): Promise<void> =>
  visit.act(dialog.reservation.id, 'counter', async () => {
    try {
      await sendCounterProposal(dialog.reservation.id, proposal);
      visit.close(dialog);
      showAlert(text('reservations_counter_sent'));
      void visit.load();
    } catch (error) {
      const isOpen = isOutcomeOpen(error);
      showAlert(text('error'), (!isOpen && errorCodeOf(error)) || text('reservations_counter_failed'));
      if (isOpen) void visit.load();
    }
  });

type NewOnes = Pick<ReturnType<typeof useReservationsStore.getState>, 'newReservations' | 'newSupported'>;

/** The new reservations that a look settles; none where the service keeps no note of it. */
export const seenableOf = ({ newReservations, newSupported }: NewOnes): string[] =>
  newSupported ? seenableIds(newReservations) : [];

async function markSeen(work: () => Promise<unknown>): Promise<void> {
  try {
    await work();
  } catch {
    showAlert(text('reservations_title'), text('reservations_new_seen_failed'));
  }
  void refreshReservationsNew({ announce: false });
}

export const markSeenOnce = ({ id }: Reservation, visit: ReservationsVisit): Promise<void> =>
  visit.see(id, () => markSeen(() => markReservationSeen(id)));

export async function markAllSeen(visit: ReservationsVisit): Promise<void> {
  const ids = seenableOf(useReservationsStore.getState());
  if (ids.length) await visit.see('*', () => markSeen(() => markAllReservationsSeen(ids)));
}

export const handleAppointmentStatus = (
  id: string,
  status: string,
  visit: ReservationsVisit,
  shown = visit.store.getState().appointments?.find((each) => each.id === id),
): Promise<void> =>
  visit.act(id, status, async () => {
    try {
      if (shown && (await isDecided(shown, fetchOwnerAppointments)))
        showAlert(text('nav_appointments'), text('appt_changed'));
      else await setAppointmentStatus(id, status);
      void visit.load();
    } catch (error) {
      const isOpen = isOutcomeOpen(error);
      showAlert(text('error'), (!isOpen && errorCodeOf(error)) || reservationFailureText(error));
      if (isOpen) void visit.load();
    }
  });
