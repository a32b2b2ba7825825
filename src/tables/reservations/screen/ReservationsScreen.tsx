import { Ban, Calendar, CircleCheck, Plus, RotateCw } from 'lucide-react';
import { type ReactNode, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { uuid } from '../../../platform/uuid.ts';
import { useAuthStore } from '../../../session/authStore.ts';
import { Badge } from '../../../ui/Badge.tsx';
import { Button } from '../../../ui/Button.tsx';
import { Segments } from '../../../ui/fields/Segments.tsx';
import { IconButton } from '../../../ui/IconButton.tsx';
import { EmptyState } from '../../../ui/lists/EmptyState.tsx';
import { VirtualGrid } from '../../../ui/lists/VirtualGrid.tsx';
import { ScreenHead } from '../../../ui/ScreenHead.tsx';
import { Spinner } from '../../../ui/Spinner.tsx';
import { Tabs } from '../../../ui/Tabs.tsx';
import type { Reservation } from '../reservation.ts';
import { useReservationsStore } from '../reservationsStore.ts';
import { AppointmentCard } from './AppointmentCard.tsx';
import { ReservationCard } from './ReservationCard.tsx';
import { ReservationsDialogs } from './ReservationsDialogs.tsx';
import style from './ReservationsScreen.module.css';
import { markAllSeen, markSeenOnce, seenableNow } from './reservationActions.ts';
import { createReservationsVisit, type DateTab, type ReservationsVisit } from './reservationsVisit.ts';
import { shownAppointments, shownReservations } from './shownBookings.ts';
import { Waitlist } from './Waitlist.tsx';

/** Who is expected, who waits, and what has come in. Whoever takes the register over begins a visit of his own. */
export function ReservationsScreen() {
  const person = useAuthStore(({ user }) => user?.id);
  return <Visit key={person} />;
}

function Visit() {
  const t = useLanguageStore((state) => state.t);
  const [visit] = useState(createReservationsVisit);
  const { view, tab, refreshing, reservations, appointments, waitlist } = useStore(visit.store);
  const newCount = useReservationsStore((state) => state.newCount);
  useEffect(() => visit.open(), [visit]);

  const tabs: DateTab[] = view === 'table' ? ['new', 'today', 'upcoming', 'past'] : ['today', 'upcoming', 'past'];
  const counted = view === 'table' ? reservations : (appointments ?? []);
  const pending = counted.filter(({ status }) => status === 'PENDING').length;
  return (
    <div className={style.screen}>
      <ScreenHead
        title={t('reservations_title')}
        tools={
          <>
            {pending > 0 && <Badge tone="warning" text={`${pending} ${t('reservations_status_pending')}`} />}
            <IconButton icon={RotateCw} label={t('refresh')} quiet disabled={refreshing} onPress={visit.refresh} />
            {view === 'table' && (
              <Button icon={Plus} onPress={() => visit.show({ name: 'walkIn', party: uuid() })}>
                {t('reservations_walkin_button')}
              </Button>
            )}
          </>
        }
      >
        <Tabs
          items={tabs.map((key) => ({
            key,
            label:
              key === 'new' && newCount > 0
                ? `${t('reservations_new_tab')} (${newCount})`
                : t(`reservations_${key === 'new' ? 'new_tab' : key}`),
          }))}
          value={tab}
          onChange={visit.showTab}
        />
      </ScreenHead>
      <div className={style.body}>
        <div className={style.column}>
          <div className={style.bar}>
            <div className={style.views}>
              <Segments
                items={[
                  { key: 'table', label: t('reservations_table_tab') },
                  { key: 'appointment', label: t('reservations_appointment_tab') },
                ]}
                value={view}
                onChange={visit.showView}
              />
            </div>
            {tab === 'new' && <NewHint visit={visit} />}
          </div>
          <div className={style.list}>
            <Bookings visit={visit} />
          </div>
        </div>
        {view === 'table' && tab === 'today' && waitlist.length > 0 && <Waitlist visit={visit} />}
      </div>
      <ReservationsDialogs visit={visit} />
    </div>
  );
}

function NewHint({ visit }: { visit: ReservationsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const seeing = useStore(visit.store, (state) => state.seeing);
  useReservationsStore();
  return (
    <>
      <p className={style.hint}>{t('reservations_new_hint')}</p>
      {seenableNow().length > 0 && (
        <Button
          busy={seeing === '*'}
          disabled={seeing !== null && seeing !== '*'}
          onPress={() => void markAllSeen(visit)}
        >
          {t('reservations_new_seen_all')}
        </Button>
      )}
    </>
  );
}

/** The list of the chosen tab, or why there is none. */
function Bookings({ visit }: { visit: ReservationsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { view, tab, loading, failed, appointments, seeing, ...state } = useStore(visit.store);
  const { newReservations } = useReservationsStore();
  if (loading) return <Spinner large />;
  if (failed)
    return (
      <EmptyState
        icon={Calendar}
        title={t('load_error')}
        action={<Button onPress={visit.loadAnew}>{t('menu_manager_retry')}</Button>}
      />
    );

  if (view === 'appointment') {
    if (!appointments) return <EmptyState icon={Ban} title={t('appointments_not_available')} />;
    const shown = shownAppointments(appointments, { tab, at: state.at });
    if (!shown.length) return <EmptyState icon={Calendar} title={t('appointments_none')} />;
    return (
      <BookingList list={`appointments ${tab}`} items={shown}>
        {(appointment) => <AppointmentCard appointment={appointment} visit={visit} />}
      </BookingList>
    );
  }

  const isNew = tab === 'new';
  const shown = isNew ? newReservations : shownReservations({ ...state, tab });
  if (!shown.length)
    return isNew ? (
      <EmptyState icon={CircleCheck} title={t('reservations_new_none')} />
    ) : (
      <EmptyState icon={Calendar} title={t('reservations_none')} />
    );
  const seenable = isNew ? seenableNow() : [];
  const next = tab === 'today' ? shown.find(({ status }) => status === 'CONFIRMED') : undefined;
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
  list: string;
  items: readonly Item[];
  children: (item: Item) => ReactNode;
}

/** A year can hold thousands. */
const BookingList = <Item extends { id: string }>({ list, items, children }: ListProps<Item>) => (
  <VirtualGrid items={items} keyOf={({ id }) => id} render={children} list={list} rowHeight={95} />
);
