import type { ReactNode } from 'react';
import { Spinner } from '../Spinner.tsx';
import style from './List.module.css';

interface Props<Item> {
  items: readonly Item[];
  /** A `Row` with its `key`. */
  renderRow: (item: Item) => ReactNode;
  loading?: boolean;
  /** An `EmptyState`. */
  empty: ReactNode;
}

/** Records to act on. It scrolls by itself where its height is limited. */
export function List<Item>({ items, renderRow, loading, empty }: Props<Item>) {
  return (
    <div className={style.list}>
      {items.length ? <ul>{items.map(renderRow)}</ul> : loading ? <Spinner large /> : empty}
    </div>
  );
}

interface RowProps {
  /** At the left end: who or what it is. */
  start?: ReactNode;
  title: ReactNode;
  detail?: ReactNode;
  /** A `Badge` or several. */
  badge?: ReactNode;
  /** At the right end: an amount, an icon, or a button when the row itself can't be pressed. */
  end?: ReactNode;
  onPress?: () => void;
}

export function Row({ start, title, detail, badge, end, onPress }: RowProps) {
  const content = (
    <>
      {start}
      <span className={style.text}>
        <span className={style.title}>{title}</span>
        {detail && <span className={style.detail}>{detail}</span>}
      </span>
      {badge}
      {end}
    </>
  );
  return (
    <li className={style.item}>
      {onPress ? (
        <button type="button" className={style.row} onClick={onPress}>
          {content}
        </button>
      ) : (
        <div className={style.row}>{content}</div>
      )}
    </li>
  );
}
