import type { ReactNode } from 'react';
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

/** A line of filters; what is done with all of the list stands at its end. */
export const Tools = ({ children, end }: { children: ReactNode; end?: ReactNode }) => (
  <div className={style.tools}>
    {children}
    {end && <div className={style.end}>{end}</div>}
  </div>
);
