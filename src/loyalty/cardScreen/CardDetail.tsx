import type { ReactNode } from 'react';
import { formatFrancs } from '../../money.ts';
import style from './CardDetail.module.css';

/** What has happened on a card, at the left of its dialog. */
export const CardLog = ({ title, children }: { title?: string; children: ReactNode }) => (
  <div className={style.log}>
    {title && <h3>{title}</h3>}
    {children}
  </div>
);

interface LineProps {
  /** Its middle part tells most. */
  before?: string;
  what: string;
  after?: string;
  amount: string;
  isIn?: boolean;
}

export const LogLine = ({ before = '', what, after = '', amount, isIn }: LineProps) => (
  <li>
    <span>
      {before}
      <b>{what}</b>
      {after}
    </span>
    <span className={isIn ? style.in : undefined}>{amount}</span>
  </li>
);

interface WorthProps {
  label: string;
  cents: number;
  detail?: ReactNode;
  /** What is done seldom. */
  rarely?: ReactNode;
  /** The last one is the next step. */
  next: ReactNode;
}

/** What a card is worth, and what can be done with it, at the right. */
export const CardWorth = ({ label, cents, detail, rarely, next }: WorthProps) => (
  <div className={style.worth}>
    <div className={style.value}>
      <span>{label}:</span>
      <strong className={cents < 0 ? style.owing : undefined}>
        <small>{cents < 0 ? '-CHF' : 'CHF'}</small> {formatFrancs(Math.abs(cents))}
      </strong>
      {detail && <p>{detail}</p>}
    </div>
    {rarely && <div className={style.rarely}>{rarely}</div>}
    <div className={style.next}>{next}</div>
  </div>
);

interface WhoseProps {
  name: string;
  /** Before and after the amount. */
  label?: string;
  amount: string;
  detail?: string;
}

/** Whose card is being changed, and what it is worth. */
export const Whose = ({ name, label, amount, detail }: WhoseProps) => (
  <div className={style.whose}>
    <strong>{name}</strong>
    <p>
      {label && `${label}: `}
      <b>{amount}</b>
      {detail && ` · ${detail}`}
    </p>
  </div>
);

/** The left side of a form on a card. */
export const Known = ({ children }: { children: ReactNode }) => <div className={style.known}>{children}</div>;
