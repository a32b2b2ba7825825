import clsx from 'clsx';
import type { LucideIcon } from 'lucide-react';
import style from './Badge.module.css';

interface Props {
  /** "count": something waits. "here": a guest has come. */
  tone?: 'neutral' | 'count' | 'success' | 'warning' | 'danger' | 'violet' | 'info' | 'indigo' | 'here';
  text: string | number;
  /** For the state of a device. */
  dot?: boolean;
  icon?: LucideIcon;
}

export function Badge({ tone = 'neutral', text, dot, icon: Icon }: Props) {
  return (
    <b className={clsx(style.badge, style[tone])}>
      {dot && <i />}
      {Icon && <Icon />}
      {text}
    </b>
  );
}
