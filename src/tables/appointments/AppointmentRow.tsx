import clsx from 'clsx';
import { useStore } from 'zustand';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { textOf } from '../../platform/outsideData.ts';
import { Badge } from '../../ui/Badge.tsx';
import { Button } from '../../ui/Button.tsx';
import style from './AppointmentRow.module.css';
import { checkOutAppointment } from './appointmentCheckout.ts';
import { type Appointment, type AppointmentMoney, appointmentCheckoutAllowed } from './appointmentMoney.ts';
import type { AppointmentsVisit } from './appointmentsVisit.ts';
import { moneyNow } from './moneyNow.ts';

interface Props {
  appointment: Appointment;
  /** The first one that can be charged: its key is the brightest. */
  isNext: boolean;
  visit: AppointmentsVisit;
  toSelling: () => void;
}

const STATUSES = {
  COMPLETED: ['appt_status_completed', 'success'],
  CONFIRMED: ['appt_status_confirmed', 'info'],
  PENDING: ['appt_status_pending', 'warning'],
  CANCELLED: ['reservations_status_cancelled', 'danger'],
  REJECTED: ['reservations_status_cancelled', 'danger'],
  NO_SHOW: ['reservations_status_no_show', 'danger'],
} as const;

const isListed = (status: string): status is keyof typeof STATUSES => Object.hasOwn(STATUSES, status);

/** When, who and what, how the money stands, and the next step. */
export function AppointmentRow({ appointment, isNext, visit, toSelling }: Props) {
  const t = useLanguageStore((state) => state.t);
  const testing = useStore(visit.store, (state) => state.testing);
  const { id, startTime, endTime, customerName, service, staffMember, appointmentNumber } = appointment;
  const money = moneyNow(appointment);
  const status = textOf(appointment.status).toUpperCase();
  const [statusKey, tone] = isListed(status) ? STATUSES[status] : [null, 'neutral' as const];
  return (
    <li className={style.row}>
      <div className={style.when}>
        <b>{startTime}</b>
        <span>{endTime}</span>
      </div>
      <div className={style.who}>
        <strong>
          {customerName}
          {money.state === 'pos_paid' && '  ✓'}
        </strong>
        <span>{[service?.name || '—', staffMember?.name].filter(Boolean).join(' · ')}</span>
        <span>
          {appointmentNumber} <Badge tone={tone} text={statusKey ? t(statusKey) : '—'} />
        </span>
      </div>
      {money.totalCents > 0 ? <Amounts money={money} /> : <span />}
      <div className={style.pay}>
        {appointmentCheckoutAllowed(money) && (
          <Button
            kind={isNext ? 'primary' : 'secondary'}
            wide
            busy={testing === id}
            disabled={testing !== null && testing !== id}
            onPress={() => void checkOutAppointment(appointment, visit, toSelling)}
          >
            {t('appt_checkout')}
            {money.chargeCents !== null && ` ${formatChf(money.chargeCents)}`}
          </Button>
        )}
        {money.state === 'pos_paid' && <b className={style.paid}>{t('appt_paid')}</b>}
        {money.state === 'online_paid' && <b className={style.paid}>{t('appt_online_paid_full')}</b>}
        {money.state === 'online_open' && <span className={style.warning}>{t('appt_online_open')}</span>}
        {money.state === 'unknown' && <span className={style.warning}>{t('appt_online_unknown')}</span>}
      </div>
    </li>
  );
}

function Amounts({ money: { state, totalCents, onlineCents, onSiteCents } }: { money: AppointmentMoney }) {
  const t = useLanguageStore((store) => store.t);
  const amount = (cents: number | null) => (cents === null ? '—' : formatChf(cents));
  const lines = [
    { key: 'appt_total', text: amount(totalCents) },
    { key: 'appt_online_paid', text: amount(state === 'online_open' ? null : onlineCents) },
    { key: 'appt_on_site_open', text: amount(state === 'pos_paid' ? 0 : onSiteCents), isMain: true },
  ];
  return (
    <dl className={style.amounts}>
      {lines.map(({ key, text, isMain }) => (
        <div key={key} className={clsx(isMain && style.main)}>
          <dt>{t(key)}</dt>
          <dd>{text}</dd>
        </div>
      ))}
    </dl>
  );
}
