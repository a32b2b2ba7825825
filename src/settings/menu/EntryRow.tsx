import clsx from 'clsx';
import type { ReactNode } from 'react';
import style from './EntryRow.module.css';

interface Props {
  title: string;
  detail: string;
  /** At the right of the title: a price. */
  amount?: string;
  /** `Badge`s. */
  badges?: ReactNode;
  selected: boolean;
  /** It has just been moved: the eye finds it again. */
  marked?: boolean;
  onPress: () => void;
  /** Buttons of the row's own. */
  right?: ReactNode;
}

/** One entry of the list, always of the same height. */
export function EntryRow({ title, detail, amount, badges, selected, marked, onPress, right }: Props) {
  return (
    <div className={clsx(style.row, (selected || marked) && style.marked, selected && style.selected)}>
      <button type="button" aria-label={title} aria-current={selected || undefined} onClick={onPress}>
        <span>
          <strong>{title}</strong>
          <b>{amount}</b>
        </span>
        <span>
          <small>{detail}</small>
          {badges}
        </span>
      </button>
      {right}
    </div>
  );
}
