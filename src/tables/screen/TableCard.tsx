import clsx from 'clsx';
import { memo } from 'react';
import { type Translate, useLanguageStore } from '../../i18n/languageStore.ts';
import { canServe, isServedByMe } from '../../session/serveRules.ts';
import { Money } from '../../ui/Money.tsx';
import { Spinner } from '../../ui/Spinner.tsx';
import { ServedBy } from '../look/ServedBy.tsx';
import { TableMark, tableColours } from '../look/TableMark.tsx';
import { isSeated, type TableState } from '../look/tableState.ts';
import type { TableRecord } from '../tableRecord.ts';
import { openTransferModal } from '../transfer/openTransfer.ts';
import style from './TableCard.module.css';
import { openSplitBillModal } from './tableActions.ts';
import type { TablesVisit } from './tablesVisit.ts';

interface Props {
  table: TableRecord;
  /** Of the grid, from 1. */
  row: number;
  state: TableState;
  heldUntil: string | null;
  /** The key of this card whose work runs. */
  acting: string | null;
  visit: TablesVisit;
  onPress: (table: TableRecord) => void;
}

/** A table with what staff need to know of it. Drawn again only when that changes. */
export const TableCard = memo(function TableCard({ table, row, state, heldUntil, acting, visit, onPress }: Props) {
  const t = useLanguageStore((state) => state.t);
  const { number, status, orderId, orderTotal } = table;
  const hasKeys = status === 'occupied' && !!orderId && canServe(table);
  return (
    <li className={clsx(style.card, tableColours(state), isServedByMe(table) && style.own)} style={{ gridRow: row }}>
      <button type="button" className={style.open} onClick={() => onPress(table)}>
        <span className={style.top}>
          <TableMark />
          <strong className={clsx(number.length > 6 && style.long, number.length > 11 && style.longer)}>
            {number}
          </strong>
          {status === 'occupied' && (orderTotal ?? null) !== null ? (
            <b>
              <Money cents={orderTotal ?? 0} />
            </b>
          ) : (
            <Aside table={table} heldUntil={heldUntil} />
          )}
        </span>
        {(orderId || table.customerName) && (
          <span className={style.people}>
            <ServedBy table={table} />
            {status === 'occupied' && <span className={style.guest}>{table.customerName}</span>}
          </span>
        )}
        {notesOf(table, heldUntil, t).map((note) => (
          <span
            key={note.text}
            className={clsx(note.isWarning ? style.warning : style.note, note.isStrong && style.strong)}
          >
            {note.text}
          </span>
        ))}
      </button>
      {hasKeys && (
        <div className={style.keys}>
          <button
            type="button"
            aria-label={`${t('table_transfer')} — ${t('table')} ${number}`}
            onClick={() => void openTransferModal(table, visit)}
          >
            {acting?.startsWith('transfer') ? <Spinner /> : t('table_transfer')}
          </button>
          <button
            type="button"
            aria-label={`${t('table_split')} — ${t('table')} ${number}`}
            onClick={() => void openSplitBillModal(table, visit)}
          >
            {acting?.startsWith('split') ? <Spinner /> : t('table_split')}
          </button>
        </div>
      )}
    </li>
  );
});

/** At the right of the number: the word for the table, or how many are expected. */
function Aside({ table, heldUntil }: Pick<Props, 'table' | 'heldUntil'>) {
  const t = useLanguageStore((state) => state.t);
  const { status, reservationTime, reservationGuests } = table;
  if (status === 'free') return heldUntil ? null : <span className={style.word}>{t('table_free')}</span>;
  if (status !== 'reserved') return null;
  if (!reservationTime) return <span className={style.word}>{t('table_reserved')}</span>;
  return (reservationGuests ?? 0) > 0 ? (
    <span>{`${reservationGuests} ${t('reservations_guests', { count: reservationGuests ?? 0 })}`}</span>
  ) : null;
}

interface Note {
  text: string;
  isStrong?: boolean;
  isWarning?: boolean;
}

function notesOf(table: TableRecord, heldUntil: string | null, t: Translate): Note[] {
  const { status, reservationTime, blocked, blockedUntil, hasUpcomingReservation, reservationWithin2h } = table;
  const reservedFor = `${t('reservation_at')} ${reservationTime}`;
  if (status === 'reserved') {
    if (!reservationTime) return [];
    if (isSeated(table)) return [{ text: `${t('reservations_status_seated')} · ${reservedFor}`, isStrong: true }];
    return [{ text: `${reservationWithin2h ? '! ' : ''}${reservedFor}`, isStrong: !!reservationWithin2h }];
  }
  if (status !== 'free') return [];
  return [
    heldUntil && { text: `${t('tableplan_held_until')} ${heldUntil}`, isStrong: true },
    blocked && {
      text: blockedUntil ? `${t('tableplan_blocked_until')} ${blockedUntil}` : t('tableplan_blocked'),
      isWarning: true,
      isStrong: true,
    },
    hasUpcomingReservation && reservationTime && { text: reservedFor, isWarning: true },
  ].filter((note) => !!note);
}
