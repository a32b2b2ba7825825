import clsx from 'clsx';
import { type LucideIcon, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import style from './Banner.module.css';

interface Props {
  tone?: 'danger' | 'warning' | 'demo';
  icon?: LucideIcon;
  text: ReactNode;
  /** Says at the right what a press does. */
  action?: string;
  onPress?: () => void;
}

/** A state that lasts, across the whole shell. */
export function Banner({ tone = 'danger', icon: Icon = TriangleAlert, text, action, onPress }: Props) {
  const content = (
    <>
      <Icon />
      <span>{text}</span>
      {action && <span className={style.action}>{action}</span>}
    </>
  );
  const className = clsx(style.banner, style[tone]);
  return onPress ? (
    <button type="button" className={className} onClick={onPress}>
      {content}
    </button>
  ) : (
    <p className={className}>{content}</p>
  );
}
