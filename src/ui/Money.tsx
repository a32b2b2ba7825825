import clsx from 'clsx';
import { formatChf } from '../money.ts';
import style from './Money.module.css';

interface Props {
  cents: number;
  /** Stands before the amount: "-" for what is taken off, "+ " for what comes on top. */
  sign?: '-' | '+ ';
  /** "success": off the price or handed back, "warning": tip, "info": customer price. */
  tone?: 'muted' | 'success' | 'danger' | 'warning' | 'info' | 'violet';
}

export function Money({ cents, sign, tone }: Props) {
  return (
    <span className={clsx(style.money, tone && style[tone])}>
      {sign}
      {formatChf(cents)}
    </span>
  );
}
