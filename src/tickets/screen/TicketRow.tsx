import clsx from 'clsx';
import type { ReactNode } from 'react';
import { clockTime } from '../../i18n/clockTime.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { Money } from '../../ui/Money.tsx';
import style from './TicketRow.module.css';
import { isPaidInList } from './ticketRules.ts';

const LONG_WORD = 11;
const day = new Intl.DateTimeFormat('de-CH');

function timeOf({ ticketSavedAt, createdAt }: OrderRecord): string {
  const time = new Date(ticketSavedAt || createdAt || Number.NaN);
  if (Number.isNaN(time.getTime())) return '';
  const clock = clockTime(time);
  return `${day.format(time)} ${clock}`;
}

interface Props {
  ticket: OrderRecord;
  /** What it is known by: leads the row. */
  place: string;
  /** Says what the place is, above it. */
  placeLabel?: string | undefined;
  /** Where it is known by something else. */
  number?: string | undefined;
  /** Somebody else serves it. */
  others?: boolean;
  /** Beside the time. */
  meta?: ReactNode;
  /** Below the goods. */
  below?: ReactNode;
  /** Its first button is the whole row's. */
  actions: ReactNode;
  /** Actions stand under each other from row to row. */
  inColumns?: boolean;
}

/** The row's other buttons: quieter than the first. */
export const FurtherActions = ({ children }: { children: ReactNode }) => (
  <div className={style.further}>{children}</div>
);

/** One ticket or receipt, whatever can be done with it. */
export function TicketRow({ ticket, place, placeLabel, number, others, meta, below, actions, inColumns }: Props) {
  const t = useLanguageStore((state) => state.t);
  const longestWord = Math.max(...place.split(/\s/).map(({ length }) => length));
  const goods = (ticket.items ?? []).map(({ quantity, productName }) => `${quantity}x ${productName}`).join(', ');
  return (
    <div className={clsx(style.row, others && style.others)}>
      <b className={clsx(style.place, place.length > 3 && style.long, longestWord >= LONG_WORD && style.longer)}>
        {placeLabel && <small>{placeLabel}</small>}
        {place}
      </b>
      <div className={style.about}>
        <p className={style.meta}>
          {number && <span>{number}</span>}
          <span>{timeOf(ticket)}</span>
          {meta}
          {ticket.customerName && <span className={style.name}>{ticket.customerName}</span>}
        </p>
        {goods && <p className={style.goods}>{goods}</p>}
        {below}
      </div>
      <div className={style.total}>
        <Money cents={ticket.totalCents ?? 0} />
        {!isPaidInList(ticket) && <span className={style.unpaid}>{`● ${t('not_yet_paid')}`}</span>}
      </div>
      <div className={clsx(style.actions, inColumns && style.columns)}>{actions}</div>
    </div>
  );
}
