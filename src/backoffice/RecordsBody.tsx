import type { ReactNode } from 'react';
import type { usePulling } from '../ui/lists/usePulling.ts';
import style from './RecordsBody.module.css';

interface Props {
  /** One or two `Tools` lines. */
  tools: ReactNode;
  children: ReactNode;
}

/** Below the head of a screen: what narrows the list down, then the list, which scrolls alone. */
export const RecordsBody = ({ tools, children }: Props) => (
  <div className={style.body}>
    {tools}
    {children}
  </div>
);

interface ListProps {
  /** It is loaded again. */
  busy?: boolean;
  /** What `usePulling` answers, for a list that can be pulled down. */
  pulling?: ReturnType<typeof usePulling> | false | undefined;
  children: ReactNode;
}

export const RecordList = ({ busy, pulling, children }: ListProps) => (
  <ul className={style.list} aria-busy={busy || undefined} {...pulling}>
    {children}
  </ul>
);

/** A line of filters; what is done with all of the list stands at its end. */
export const Tools = ({ children, end }: { children: ReactNode; end?: ReactNode }) => (
  <div className={style.tools}>
    {children}
    {end && <div className={style.end}>{end}</div>}
  </div>
);
