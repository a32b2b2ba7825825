import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import style from './Card.module.css';

interface Props {
  title: string;
  icon?: LucideIcon;
  /** Takes a whole row of the grid around it. */
  wide?: boolean;
  children: ReactNode;
}

export function Card({ title, icon: Icon, wide, children }: Props) {
  return (
    <section className={clsx(style.card, wide && style.wide)} aria-label={title}>
      <h2>
        {Icon && <Icon />}
        {title}
      </h2>
      {children}
    </section>
  );
}
