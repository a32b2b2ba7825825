/*
 * Draws one appointment as a BookingRow and offers the steps that its status allows. The status
 * picks the buttons from a table, and a press hands the change to confirmStep as a callback
 * instead of starting it directly. While the visit's store holds an entry for this appointment,
 * the button with that status is busy and its neighbour is disabled.
 */
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { formatChf, wholeCents } from '../../../money.ts';
import { Button } from '../../../ui/Button.tsx';
import type { OwnerAppointment } from '../ownerAppointments.ts';
import { BookingRow } from './BookingRow.tsx';
import style from './guestNotes.module.css';
import { confirmStep, handleAppointmentStatus } from './reservationActions.ts';
import type { ReservationsVisit } from './reservationsVisit.ts';

/**
 * Keyed by the present status; the status inside an entry is the one to ask for next. A status
 * without a key, such as COMPLETED, or a missing one gives a row without buttons.
 */
const STEPS: Readonly<Record<string, readonly { labelKey: string; status: string; isBad?: boolean }[]>> = {
  PENDING: [
    { labelKey: 'reservations_confirm', status: 'CONFIRMED' },
    { labelKey: 'reservations_reject', status: 'CANCELLED', isBad: true },
  ],
  CONFIRMED: [
    { labelKey: 'reservations_complete', status: 'COMPLETED' },
    { labelKey: 'reservations_no_show', status: 'NO_SHOW', isBad: true },
  ],
};

/** A booked service. Its money is the business of the appointments screen. */
export function AppointmentCard({ appointment, visit }: { appointment: OwnerAppointment; visit: ReservationsVisit }) {
  const t = useLanguageStore((state) => state.t);
  // Undefined while nothing is under way. With CONFIRMED here, a pending appointment's confirm
  // button is busy and its reject button is disabled.
  const acting = useStore(visit.store, (state) => state.acting[appointment.id]);
  const { id, status, serviceName, staffName, customerName, customerPhone, notes } = appointment;
  // An amount of 0 makes the facts false, which React leaves out, so no zero price is shown.
  const priceCents = wholeCents(appointment.priceCents);
  return (
    <BookingRow
      booking={appointment}
      title={serviceName ?? ''}
      facts={priceCents > 0 && <span>{formatChf(priceCents)}</span>}
      steps={(STEPS[status ?? ''] ?? []).map((step) => (
        <Button
          key={step.status}
          kind={step.isBad ? 'refuse' : 'settle'}
          busy={acting === step.status}
          disabled={acting !== undefined && acting !== step.status}
          onPress={() =>
            confirmStep(
              appointment,
              step.labelKey,
              () => void handleAppointmentStatus(id, step.status, visit, appointment),
              step.isBad,
            )
          }
        >
          {t(step.labelKey)}
        </Button>
      ))}
    >
      {staffName && <span className={style.note}>{staffName}</span>}
      <span>
        {customerName}
        {customerPhone && <span className={style.phone}> · {customerPhone}</span>}
      </span>
      {notes && <span className={style.note}>{notes}</span>}
    </BookingRow>
  );
}
