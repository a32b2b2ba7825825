import clsx from 'clsx';
import style from './Badge.module.css';

interface Props {
  /** "count": something waits. */
  tone?: 'neutral' | 'count' | 'success' | 'warning' | 'danger' | 'violet';
  text: string | number;
}

export function Badge({ tone = 'neutral', text }: Props) {
  return <b className={clsx(style.badge, style[tone])}>{text}</b>;
}
