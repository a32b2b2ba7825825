/*
 * Lays out the reservations screen: heading with tools and tabs, the list, the waiting guests and
 * the dialogs. One visit object is made per mount and handed to the children, which read its store
 * and call its methods, so they share the view, tab and open dialog. The count of new reservations
 * comes from the register-wide store instead, and so outlives a visit.
 */
import { Plus, RotateCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { uuid } from '../../../platform/uuid.ts';
import { useAuthStore } from '../../../session/authStore.ts';
import { useBusinessMode } from '../../../shop/businessMode.ts';
import { Badge } from '../../../ui/Badge.tsx';
import { Button } from '../../../ui/Button.tsx';
import { Segments } from '../../../ui/fields/Segments.tsx';
import { IconButton } from '../../../ui/IconButton.tsx';
import { ScreenHead } from '../../../ui/ScreenHead.tsx';
import { Tabs } from '../../../ui/Tabs.tsx';
import { useReservationsStore } from '../reservationsStore.ts';
import { Bookings } from './Bookings.tsx';
import { ReservationsDialogs } from './ReservationsDialogs.tsx';
import style from './ReservationsScreen.module.css';
import { markAllSeen, seenableOf } from './reservationActions.ts';
import { createReservationsVisit, type DateTab, type ReservationsVisit } from './reservationsVisit.ts';
import { Waitlist } from './Waitlist.tsx';

/** Who is expected, who waits, and what has come in. Whoever takes the register over begins a visit of his own. */
export function ReservationsScreen() {
  // The id becomes the key below, so a change of user remounts the screen and drops the former
  // user's visit with its tab and open dialog.
  const person = useAuthStore(({ user }) => user?.id);
  return <Visit key={person} />;
}

function Visit() {
  const t = useLanguageStore((state) => state.t);
  const { isFood, isService } = useBusinessMode();
  // Made by a function, so that it is created on mount and not on each redraw. The business mode
  // sets only the starting view; a later change of mode does not replace the visit.
  const [visit] = useState(() => createReservationsVisit(isService ? 'appointment' : 'table'));
  const { view, tab, refreshing, reservations, appointments, waitlist } = useStore(visit.store);
  // A business that is neither food nor service gets the switch between tables and appointments;
  // the others stay on their starting view.
  const takesBoth = !isFood && !isService;
  const newCount = useReservationsStore((state) => state.newCount);
  // What open returns goes to React as the effect's cleanup, so the arrow must keep returning it.
  // The visit stays the same object, so redraws do not open it again.
  useEffect(() => visit.open(), [visit]);

  // Appointments have no "new" tab, which also keeps the hint and its button out of that view.
  const tabs: DateTab[] = view === 'table' ? ['new', 'today', 'upcoming', 'past'] : ['today', 'upcoming', 'past'];
  // The appointments can be null, which counts as none pending.
  const counted = view === 'table' ? reservations : (appointments ?? []);
  // Counts over all that is loaded for the view, not just the chosen tab: the badge can read 3
  // while the list below shows none of them.
  const pending = counted.filter(({ status }) => status === 'PENDING').length;
  return (
    <div className={style.screen}>
      <ScreenHead
        title={t(isService ? 'reservations_appointment_tab' : 'reservations_title')}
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
          {(takesBoth || tab === 'new') && (
            <div className={style.bar}>
              {takesBoth && (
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
              )}
              {tab === 'new' && <NewHint visit={visit} />}
            </div>
          )}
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
  // Null when idle, "*" while all are being marked, or the id of a single reservation. A single
  // one under way disables this button, and "*" in turn disables the buttons on the rows.
  const seeing = useStore(visit.store, (state) => state.seeing);
  // When nothing can be marked, the button goes but the hint stays.
  const seenable = seenableOf(useReservationsStore());
  return (
    <>
      <p className={style.hint}>{t('reservations_new_hint')}</p>
      {seenable.length > 0 && (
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
