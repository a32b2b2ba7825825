import clsx from 'clsx';
import { CircleAlert, CircleCheck, type LucideIcon, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import style from './Notice.module.css';

const ICONS = { warning: TriangleAlert, danger: CircleAlert, success: CircleCheck };

interface Props {
  tone?: 'warning' | 'danger' | 'success';
  icon?: LucideIcon;
  text: ReactNode;
}

/** A state that lasts, inside a view. */
export function Notice({ tone = 'warning', icon, text }: Props) {
  const Icon = icon ?? ICONS[tone];
  return (
    <p className={clsx(style.notice, style[tone])}>
      <Icon />
      <span>{text}</span>
    </p>
  );
}
