import clsx from 'clsx';
import { CircleAlert, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import style from './Notice.module.css';

interface Props {
  tone?: 'warning' | 'danger';
  text: ReactNode;
}

/** A state that lasts, inside a view. */
export function Notice({ tone = 'warning', text }: Props) {
  return (
    <p className={clsx(style.notice, style[tone])}>
      {tone === 'danger' ? <CircleAlert /> : <TriangleAlert />}
      <span>{text}</span>
    </p>
  );
}
