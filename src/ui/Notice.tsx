import clsx from 'clsx';
import { CircleAlert, type LucideIcon, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import style from './Notice.module.css';

interface Props {
  tone?: 'warning' | 'danger';
  icon?: LucideIcon;
  text: ReactNode;
}

/** A state that lasts, inside a view. */
export function Notice({ tone = 'warning', icon, text }: Props) {
  const Icon = icon ?? (tone === 'danger' ? CircleAlert : TriangleAlert);
  return (
    <p className={clsx(style.notice, style[tone])}>
      <Icon />
      <span>{text}</span>
    </p>
  );
}
