import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Badge } from '../../../ui/Badge.tsx';
import { Button } from '../../../ui/Button.tsx';
import { type Reservation, waitMinutesOf } from '../reservation.ts';
import { GuestBadges } from './GuestBadges.tsx';
import notes from './guestNotes.module.css';
import { ReservationExtras } from './ReservationExtras.tsx';
import { confirmStep, handleNotifyTableReady, handleReservationStatus } from './reservationActions.ts';
import type { ReservationsVisit } from './reservationsVisit.ts';
import style from './Waitlist.module.css';

/** Guests who stand here and wait for a table. They push nobody down who is expected. */
export function Waitlist({ visit }: { visit: ReservationsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const waitlist = useStore(visit.store, (state) => state.waitlist);
  return (
    <section className={style.queue} aria-label={t('reservations_waitlist_title')}>
      <h2>
        {t('reservations_waitlist_title')} <Badge text={waitlist.length} />
      </h2>
      <ul>
        {waitlist.map((guest) => (
          <WaitingGuest key={guest.id} entry={guest} visit={visit} />
        ))}
      </ul>
    </section>
  );
}

function WaitingGuest({ entry, visit }: { entry: Reservation; visit: ReservationsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const acting = useStore(visit.store, (state) => state.acting[entry.id]);
  const at = useStore(visit.store, (state) => state.at);
  const { customerName, customerPhone, guestCount, guest } = entry;
  const stateOf = (step: string) => ({
    busy: acting === step,
    disabled: acting !== undefined && acting !== step,
  });
  return (
    <li className={style.waiting}>
      <p>
        <strong>{customerName || t('reservations_walkin_title')}</strong>
        <b>{t('reservations_waitlist_waiting_min', { n: waitMinutesOf(entry, at) })}</b>
      </p>
      <p className={style.who}>
        {guestCount ?? 0} {t('reservations_guests', { count: guestCount ?? 0 })}
        {customerPhone && ` · ${customerPhone}`}
      </p>
      <div className={notes.notes}>
        <ReservationExtras r={entry} t={t} />
        <GuestBadges guest={guest} status={entry.status} t={t} />
      </div>
      <div className={style.steps}>
        <Button kind="soft" wide {...stateOf('seat')} onPress={() => visit.show({ name: 'seat', reservation: entry })}>
          {t('reservations_waitlist_assign_table')}
        </Button>
        <Button {...stateOf('notify')} onPress={() => void handleNotifyTableReady(entry, visit)}>
          {t('reservations_waitlist_notify')}
        </Button>
        <Button
          kind="refuse"
          {...stateOf('CANCELLED')}
          onPress={() =>
            confirmStep(
              entry,
              'reservations_cancel_reservation',
              () => void handleReservationStatus(entry, 'CANCELLED', visit),
              true,
            )
          }
        >
          {t('reservations_cancel_reservation')}
        </Button>
      </div>
    </li>
  );
}
