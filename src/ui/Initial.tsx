import type { ReactNode } from 'react';
import style from './Initial.module.css';

interface Props {
  /** The first letter of somebody's name, or an icon. */
  children: ReactNode;
  /** Lies on its edge. */
  badge?: ReactNode;
}

/** Stands for a person in a list or a head. */
export const Initial = ({ children, badge }: Props) => (
  <span className={style.initial}>
    <span aria-hidden>{children}</span>
    {badge}
  </span>
);
