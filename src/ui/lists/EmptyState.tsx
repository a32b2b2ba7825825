import type { LucideIcon } from 'lucide-react';
import type { ReactNode } from 'react';
import style from './EmptyState.module.css';

interface Props {
  icon: LucideIcon;
  title: string;
  hint?: ReactNode;
  /** The next step: one or two buttons. */
  action?: ReactNode;
}

/** In place of a list that holds nothing, or could not be loaded. */
export function EmptyState({ icon: Icon, title, hint, action }: Props) {
  return (
    <div className={style.empty}>
      <Icon />
      <p className={style.title}>{title}</p>
      {hint && <p className={style.hint}>{hint}</p>}
      {action && <div className={style.action}>{action}</div>}
    </div>
  );
}
