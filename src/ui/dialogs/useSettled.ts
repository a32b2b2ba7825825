import { useEffect, useReducer, useState } from 'react';
import { after } from '../../platform/clock.ts';

/** How long a finger that comes down still means what was there before. */
export const SETTLE_MS = 800;

/** What tells each open window that another one has gone. */
const open = new Set<() => void>();

/**
 * False right after a window has come by itself, be it from under another one: the finger that comes down then meant what
 * was there before. What a tap has opened is there to be tapped.
 */
export function useSettled(comesByItself: boolean): boolean {
  const [settled, settle] = useState(-1);
  const [uncovered, uncover] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    if (!comesByItself) return;
    open.add(uncover);
    return () => {
      open.delete(uncover);
      for (const tell of open) tell();
    };
  }, [comesByItself]);
  // Each time it is uncovered, it begins anew.
  useEffect(() => (comesByItself ? after(SETTLE_MS, () => settle(uncovered)) : undefined), [comesByItself, uncovered]);
  return !comesByItself || settled === uncovered;
}
