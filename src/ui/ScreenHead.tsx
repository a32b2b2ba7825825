import clsx from 'clsx';
import type { ReactNode } from 'react';
import style from './ScreenHead.module.css';

interface Props {
  title?: string;
  /** How much the list below holds; null while nobody knows yet. */
  count?: number | null;
  /** Tabs, and whatever else stands beside the title. */
  children?: ReactNode;
  /** The field that finds something in the list below; null in a view without one, beside others that have it. */
  search?: ReactNode;
  /** That field takes all the room that is left. */
  broadSearch?: boolean;
  /** Buttons and notes at the right. */
  tools?: ReactNode;
}

/** The head of a screen: where one is, its views, and what concerns all of it. */
export function ScreenHead({ title, count, children, search, broadSearch, tools }: Props) {
  return (
    <header className={style.head}>
      {title !== undefined && (
        <h1>
          {title}
          {count !== undefined && <span className={style.count}> {count}</span>}
        </h1>
      )}
      {children}
      {(search || search === null) && <div className={clsx(style.search, broadSearch && style.broad)}>{search}</div>}
      {tools && <div className={style.tools}>{tools}</div>}
    </header>
  );
}
