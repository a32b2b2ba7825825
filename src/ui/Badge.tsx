import clsx from 'clsx';
import style from './Badge.module.css';

interface Props {
  /** "count": something waits. "here": a guest has come. */
  tone?: 'neutral' | 'count' | 'success' | 'warning' | 'danger' | 'violet' | 'info' | 'indigo' | 'here';
  text: string | number;
  /** For the state of a device. */
  dot?: boolean;
}

export function Badge({ tone = 'neutral', text, dot }: Props) {
  return (
    <b className={clsx(style.badge, style[tone])}>
      {dot && <i />}
      {text}
    </b>
  );
}
