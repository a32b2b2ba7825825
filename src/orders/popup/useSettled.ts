import { useEffect, useReducer, useState } from 'react';
import { after } from '../../platform/clock.ts';
import { SETTLE_MS } from '../steadyCards.ts';

/** What tells each open popup that another one has gone. */
const open = new Set<() => void>();

/**
 * False right after a popup has come, be it from under another one: the finger that comes down then meant what was there
 * before.
 */
export function useSettled(): boolean {
  const [isSettled, setSettled] = useState(false);
  const [uncovered, uncover] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    open.add(uncover);
    return () => {
      open.delete(uncover);
      for (const tell of open) tell();
    };
  }, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each time it is uncovered, it begins anew
  useEffect(() => {
    setSettled(false);
    return after(SETTLE_MS, () => setSettled(true));
  }, [uncovered]);
  return isSettled;
}
