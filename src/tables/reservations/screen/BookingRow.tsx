import clsx from 'clsx';
import type { ReactNode } from 'react';
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { Badge } from '../../../ui/Badge.tsx';
import { statusColor, statusLabel } from '../reservationStatus.ts';
import style from './BookingRow.module.css';
import { formatBookingDay } from './bookingDay.ts';

interface Props {
  booking: {
    status?: string | null;
    date?: string | null;
    time?: string | null;
    durationMinutes?: number | null;
  };
  title: string;
  /** Who it is, and what is to be known. */
  children: ReactNode;
  /** How many, where, how much: beside the status. */
  facts: ReactNode;
  /** The buttons; the first is the next step. */
  steps: ReactNode;
  /** The guests who are expected next. */
  isNext?: boolean;
  /** At the right end. */
  end?: ReactNode;
}

/** A reservation or an appointment in its list: when, who, and what comes next, each in the same place on every row. */
export function BookingRow({ booking, title, children, facts, steps, isNext, end }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { status, date, time, durationMinutes } = booking;
  return (
    <article
      className={clsx(style.booking, isNext && style.next, end !== undefined && style.withEnd)}
      aria-label={title}
    >
      <div className={style.when}>
        <b>{time}</b>
        {durationMinutes ? (
          <span>
            ({durationMinutes} {t('reservations_minutes_short')})
          </span>
        ) : null}
        <span>{formatBookingDay(date)}</span>
      </div>
      <div className={style.guest}>
        <strong>{title}</strong>
        {children}
      </div>
      <div className={style.side}>
        <p>
          {facts}
          <Badge tone={statusColor(status)} text={statusLabel(status, t)} />
        </p>
        <div className={style.steps}>{steps}</div>
      </div>
      {end !== undefined && <div className={style.end}>{end}</div>}
    </article>
  );
}
