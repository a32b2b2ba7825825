import { CalendarClock, ChevronLeft, ChevronRight } from 'lucide-react';
import { useCallback, useEffect, useState } from 'react';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatPrintDay, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { dayFromToday } from '../../service/serviceClock.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { Button } from '../../ui/Button.tsx';
import { IconButton } from '../../ui/IconButton.tsx';
import { EmptyState } from '../../ui/lists/EmptyState.tsx';
import { NotLoaded } from '../../ui/lists/NotLoaded.tsx';
import { ScreenHead } from '../../ui/ScreenHead.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { AmountDialog } from './AmountDialog.tsx';
import { AppointmentRow } from './AppointmentRow.tsx';
import style from './AppointmentsScreen.module.css';
import { dismissProposal, linkProposedSale } from './appointmentCheckout.ts';
import { appointmentCheckoutAllowed } from './appointmentMoney.ts';
import { type AppointmentsVisit, createAppointmentsVisit, dayAfter } from './appointmentsVisit.ts';
import { moneyNow } from './moneyNow.ts';

interface Props {
  /** Opens another screen by its name. */
  onNavigate?: (screen: string) => void;
}

/** A day's appointments, and what each customer still has to pay. Whoever takes the register over begins anew. */
export function AppointmentsScreen(props: Props) {
  const person = useAuthStore(({ user }) => user?.id);
  return <Visit key={person} {...props} />;
}

function Visit({ onNavigate }: Props) {
  const t = useLanguageStore((state) => state.t);
  const [visit] = useState(createAppointmentsVisit);
  const { unsupported, typingFor } = useStore(visit.store);
  const toSelling = useCallback(() => onNavigate?.('POS'), [onNavigate]);
  useEffect(() => visit.open(), [visit]);
  if (unsupported)
    return (
      <div className={style.screen}>
        <ScreenHead title={t('nav_appointments')} />
        <EmptyState icon={CalendarClock} title={t('nav_appointments')} hint={t('repair_not_available')} />
      </div>
    );
  return (
    <div className={style.screen}>
      <ScreenHead
        title={t('nav_appointments')}
        tools={
          <>
            <Button onPress={() => onNavigate?.('Reservations')}>{t('reservations_appointment_tab')}</Button>
            <DayChoice visit={visit} />
          </>
        }
      >
        <p className={style.hint}>{t('appt_new_via_owner')}</p>
      </ScreenHead>
      <LinkBanner visit={visit} />
      <Appointments visit={visit} toSelling={toSelling} />
      {typingFor && <AmountDialog appointment={typingFor} visit={visit} toSelling={toSelling} />}
    </div>
  );
}

function DayChoice({ visit }: { visit: AppointmentsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { day, today } = useStore(visit.store);
  const isToday = day === today;
  const dateOf = (key: string) => formatPrintDay(key, PAPER_LOCALE);
  const [before, after] = [dayAfter(day, -1), dayAfter(day, 1)];
  return (
    <>
      <IconButton icon={ChevronLeft} label={dateOf(before)} onPress={() => visit.showDay(before)} />
      <div className={style.day}>
        <Button wide on={isToday} onPress={() => visit.showDay(dayFromToday())}>
          {isToday ? t('appt_today') : dateOf(day)}
        </Button>
      </div>
      <IconButton icon={ChevronRight} label={dateOf(after)} onPress={() => visit.showDay(after)} />
    </>
  );
}

/** The service has not linked a sale to the appointment that it seems to have paid. */
function LinkBanner({ visit }: { visit: AppointmentsVisit }) {
  const t = useLanguageStore((state) => state.t);
  const { proposal, linking } = useStore(visit.store);
  if (!proposal) return null;
  const { appointmentNumber, orderLabel } = proposal;
  return (
    <div className={style.link}>
      <p>{t('appt_link_banner', { number: appointmentNumber, ref: orderLabel })}</p>
      <Button disabled={linking} onPress={() => dismissProposal(visit)}>
        {t('appt_link_dismiss')}
      </Button>
      <Button busy={linking} onPress={() => void linkProposedSale(visit)}>
        {t('appt_link_yes')}
      </Button>
    </div>
  );
}

function Appointments({ visit, toSelling }: { visit: AppointmentsVisit; toSelling: () => void }) {
  const t = useLanguageStore((state) => state.t);
  const { appointments, loading, failed } = useStore(visit.store);
  if (loading) return <Spinner large />;
  if (failed) return <NotLoaded icon={CalendarClock} onRetry={visit.loadAnew} />;
  if (!appointments.length) return <EmptyState icon={CalendarClock} title={t('appt_none')} />;
  const next = appointments.find((appointment) => appointmentCheckoutAllowed(moneyNow(appointment)));
  return (
    <ul className={style.list}>
      {appointments.map((appointment) => (
        <AppointmentRow
          key={appointment.id}
          appointment={appointment}
          isNext={appointment === next}
          visit={visit}
          toSelling={toSelling}
        />
      ))}
    </ul>
  );
}
