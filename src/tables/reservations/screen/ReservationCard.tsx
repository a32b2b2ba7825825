/*
 * Draws one reservation as a BookingRow, with the guest's details and the steps for its status. A
 * step either opens a dialog through the visit or asks for confirmation and then requests a new
 * status. The visit's store holds what is under way for this reservation, which decides the busy
 * and disabled buttons.
 */
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Button } from '../../../ui/Button.tsx';
import type { Reservation } from '../reservation.ts';
import { BookingRow } from './BookingRow.tsx';
import { GuestBadges } from './GuestBadges.tsx';
import style from './guestNotes.module.css';
import { ReservationExtras } from './ReservationExtras.tsx';
import { confirmStep, handleReservationStatus } from './reservationActions.ts';
import type { ReservationsVisit } from './reservationsVisit.ts';

interface Props {
  reservation: Reservation;
  visit: ReservationsVisit;
  /** The first party that is still expected: its next step is the brightest on the screen. */
  isNext?: boolean;
  /**
   * Passed on as it is: undefined leaves the right end out of the row, while null keeps it empty.
   */
  end?: ReactNode;
}

interface Step {
  /**
   * Also serves as the React key of the button, since a step that opens a dialog has no status to
   * be told by.
   */
  labelKey: string;
  kind: 'settle' | 'soft' | 'secondary' | 'refuse';
  /** The status that follows once it is confirmed; else a dialog opens. */
  status?: string;
  /**
   * The name of the dialog to show; it is also compared with the entry under way, in place of a
   * status.
   */
  dialog?: 'seat' | 'counter';
}

/**
 * Shared by the confirmed and the waiting reservations.
 */
const cancel: Step = { labelKey: 'reservations_cancel_reservation', kind: 'refuse', status: 'CANCELLED' };

/**
 * The order here is the order of the buttons. Only steps of the soft kind turn primary on the next
 * expected party: for a confirmed one that is the arrival, while no-show and cancel keep their
 * look. A status without a key gives no buttons.
 */
const STEPS: Readonly<Record<string, readonly Step[]>> = {
  PENDING: [
    { labelKey: 'reservations_confirm', kind: 'settle', status: 'CONFIRMED' },
    { labelKey: 'reservations_counter_proposal', kind: 'secondary', dialog: 'counter' },
    { labelKey: 'reservations_reject', kind: 'refuse', status: 'CANCELLED' },
  ],
  CONFIRMED: [
    { labelKey: 'reservations_guest_arrived', kind: 'soft', dialog: 'seat' },
    { labelKey: 'reservations_no_show', kind: 'refuse', status: 'NO_SHOW' },
    cancel,
  ],
  WAITLIST: [{ labelKey: 'reservations_seat', kind: 'soft', dialog: 'seat' }, cancel],
  SEATED: [{ labelKey: 'reservations_complete', kind: 'settle', status: 'COMPLETED' }],
};

/** Who comes when, what is known of them, and the next step. */
export function ReservationCard({ reservation, visit, isNext = false, end }: Props) {
  const t = useLanguageStore((state) => state.t);
  // Holds a status or a dialog's name. With "seat" on a confirmed reservation, the arrival button
  // is busy and the other two are disabled; undefined leaves them all free.
  const acting = useStore(visit.store, (state) => state.acting[reservation.id]);
  const { status, customerName, customerPhone, guestCount, tableNumber, notes, guest } = reservation;
  const steps = STEPS[status ?? ''] ?? [];
  const press = (step: Step) => {
    // A dialog step ends here, without the confirmation that a status step goes through.
    if (step.dialog) return visit.show({ name: step.dialog, reservation });
    const next = step.status ?? '';
    const go = () => void handleReservationStatus(reservation, next, visit);
    // The request sits in a callback, so pressing the button alone does not send it. Steps of the
    // refuse kind are flagged as such.
    confirmStep(reservation, step.labelKey, go, step.kind === 'refuse');
  };
  return (
    <BookingRow
      booking={reservation}
      title={customerName || t('reservations_walkin_title')}
      isNext={isNext}
      end={end}
      facts={
        <>
          <span>
            {guestCount ?? 0} {t('reservations_guests', { count: guestCount ?? 0 })}
          </span>
          {tableNumber && (
            <span>
              {t('reservations_table')} {tableNumber}
            </span>
          )}
        </>
      }
      steps={steps.map((step) => (
        <Button
          key={step.labelKey}
          kind={isNext && step.kind === 'soft' ? 'primary' : step.kind}
          busy={acting !== undefined && acting === (step.status ?? step.dialog)}
          disabled={acting !== undefined && acting !== (step.status ?? step.dialog)}
          onPress={() => press(step)}
        >
          {t(step.labelKey)}
        </Button>
      ))}
    >
      {customerPhone && <span className={style.note}>{customerPhone}</span>}
      <div className={style.notes}>
        <ReservationExtras r={reservation} t={t} />
        <GuestBadges guest={guest} status={status} t={t} />
        {notes && <span className={style.note}>{notes}</span>}
      </div>
    </BookingRow>
  );
}
