import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import style from './Card.module.css';

interface Props {
  title: string;
  icon?: LucideIcon;
  /** Takes a whole row of the grid around it. */
  wide?: boolean;
  /** Beside the title: what it counts. */
  note?: string;
  /** At the right end of the title: a button. */
  action?: ReactNode;
  children: ReactNode;
}

export function Card({ title, icon: Icon, wide, note, action, children }: Props) {
  return (
    <section className={clsx(style.card, wide && style.wide)} aria-label={title}>
      <header>
        {Icon && <Icon />}
        <h2>{title}</h2>
        {note && <p>{note}</p>}
        {action}
      </header>
      {children}
    </section>
  );
}
