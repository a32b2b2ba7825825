import { useEffect, useState } from 'react';
import { after } from '../../platform/clock.ts';

const SETTLE_MS = 500;

/** False right after a popup has come: the finger that comes down then meant what was there before. */
export function useSettled(): boolean {
  const [isSettled, setSettled] = useState(false);
  useEffect(() => after(SETTLE_MS, () => setSettled(true)), []);
  return isSettled;
}
