/*
 * Chooses between a spinner, a notice with a retry, and the list of the current view and tab. The
 * visit's store supplies what was loaded and the filters; the "new" tab instead reads its rows
 * from the reservations store. Both views end in one virtual list that draws a card for each row.
 */
import { Ban, Calendar, CircleCheck } from 'lucide-react';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Button } from '../../../ui/Button.tsx';
import { EmptyState } from '../../../ui/lists/EmptyState.tsx';
import { NotLoaded } from '../../../ui/lists/NotLoaded.tsx';
import { VirtualGrid } from '../../../ui/lists/VirtualGrid.tsx';
import { Spinner } from '../../../ui/Spinner.tsx';
import type { Reservation } from '../reservation.ts';
import { useReservationsStore } from '../reservationsStore.ts';
import { AppointmentCard } from './AppointmentCard.tsx';
import { ReservationCard } from './ReservationCard.tsx';
import { markSeenOnce, seenableOf } from './reservationActions.ts';
import type { ReservationsVisit } from './reservationsVisit.ts';
import { shownAppointments, shownReservations } from './shownBookings.ts';

/** The list of the chosen tab, or why there is none. */
export function Bookings({ visit }: { visit: ReservationsVisit }) {
  // Read without a selector, so this redraws on every change of the visit, as do the two lists
  // below.
  const { view, tab, loading, failed } = useStore(visit.store);
  // The new ones are kept for the whole register, which may never have had an answer.
  const isUnknown = useReservationsStore((state) => tab === 'new' && state.newSupported === null);
  // Loading is asked first, so a failure still on record does not cover the spinner during another
  // try.
  if (loading) return <Spinner large />;
  if (failed || isUnknown) return <NotLoaded icon={Calendar} onRetry={visit.loadAnew} />;

  return view === 'table' ? <Reservations visit={visit} /> : <Appointments visit={visit} />;
}

function Appointments({ visit }: { visit: ReservationsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { tab, at, appointments } = useStore(visit.store);
  // A missing list and an empty one are told apart: the first says that appointments are not
  // available, the second, after filtering by tab and time, that there are none.
  if (!appointments) return <EmptyState icon={Ban} title={t('appointments_not_available')} />;
  const shown = shownAppointments(appointments, { tab, at });
  if (!shown.length) return <EmptyState icon={Calendar} title={t('appointments_none')} />;
  return (
    <BookingList list={`appointments ${tab}`} items={shown}>
      {(appointment) => <AppointmentCard appointment={appointment} visit={visit} />}
    </BookingList>
  );
}

function Reservations({ visit }: { visit: ReservationsVisit }) {
  const t = useLanguageStore((state) => state.t);
  // Only the mark of what is being seen is taken out; the rest goes whole to shownReservations.
  const { seeing, ...state } = useStore(visit.store);
  const newOnes = useReservationsStore();
  const { tab } = state;
  const isNew = tab === 'new';
  const shown = isNew ? newOnes.newReservations : shownReservations(state);
  if (!shown.length)
    return isNew ? (
      <EmptyState icon={CircleCheck} title={t('reservations_new_none')} />
    ) : (
      <EmptyState icon={Calendar} title={t('reservations_none')} />
    );
  const seenable = isNew ? seenableOf(newOnes) : [];
  // The first confirmed one in the order shown. With a pending party at 18:00 and confirmed ones
  // at 18:30 and 19:00, it is the one at 18:30. The cards compare by identity, so at most one
  // object is marked.
  const next = tab === 'today' ? shown.find(({ status }) => status === 'CONFIRMED') : undefined;
  // The end has three cases. A button appears where the reservation can still be marked; null on
  // the other rows of the "new" tab keeps the right column, because BookingRow tests for
  // undefined; undefined on other tabs leaves the column out.
  const renderReservationCard = (reservation: Reservation) => (
    <ReservationCard
      reservation={reservation}
      visit={visit}
      isNext={reservation === next}
      end={
        seenable.includes(reservation.id) ? (
          <Button
            busy={seeing === reservation.id}
            disabled={seeing !== null && seeing !== reservation.id}
            onPress={() => void markSeenOnce(reservation, visit)}
          >
            {t('reservations_new_seen')}
          </Button>
        ) : isNew ? null : undefined
      }
    />
  );
  return (
    <BookingList list={tab} items={shown}>
      {renderReservationCard}
    </BookingList>
  );
}

interface ListProps<Item> {
  /**
   * The prefix keeps "appointments today" apart from the "today" of the reservations.
   */
  list: string;
  items: readonly Item[];
  children: (item: Item) => ReactNode;
}

/** A year can hold thousands. */
const BookingList = <Item extends { id: string }>({ list, items, children }: ListProps<Item>) => (
  <VirtualGrid items={items} keyOf={({ id }) => id} render={children} list={list} rowHeight={95} />
);
