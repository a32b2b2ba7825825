import clsx from 'clsx';
import type { ReactNode } from 'react';
import style from './Initial.module.css';

interface Props {
  /** The first letter of somebody's name, or an icon. */
  children: ReactNode;
  /** Lies on its edge. */
  badge?: ReactNode;
  /** Nobody knows who it is. */
  unknown?: boolean;
}

/** Stands for a person in a list or a head. */
export const Initial = ({ children, badge, unknown }: Props) => (
  <span className={clsx(style.initial, unknown && style.unknown)}>
    <span aria-hidden>{children}</span>
    {badge}
  </span>
);
