import clsx from 'clsx';
import { CURRENCY, formatChf, formatFrancs } from '../money.ts';
import style from './Money.module.css';

interface Props {
  cents: number;
  /** Stands before the amount: "-" for what is taken off, "+ " for what comes on top. */
  sign?: '-' | '+ ';
  /** "success": off the price or handed back, "warning": tip, "info": customer price. */
  /** In a column of amounts only screen readers are told the currency. */
  bare?: boolean;
  tone?: 'muted' | 'success' | 'danger' | 'warning' | 'info' | 'violet';
}

export function Money({ cents, sign, bare, tone }: Props) {
  return (
    <span className={clsx(style.money, tone && style[tone])}>
      {sign}
      {bare ? (
        <>
          <span className={style.unseen}>{CURRENCY} </span>
          {formatFrancs(cents)}
        </>
      ) : (
        formatChf(cents)
      )}
    </span>
  );
}
