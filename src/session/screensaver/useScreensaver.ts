import { useCallback, useEffect, useRef, useState } from 'react';
import { type IdleWatch, watchIdle } from './idleWatch.ts';

/**
 * Whether a locked screen should rest. `active` while it is locked, `suspended` while an order waits on it. The caller
 * pokes it at every touch.
 */
export function useScreensaver(active: boolean, suspended = false): { saverVisible: boolean; poke: () => void } {
  const [resting, setResting] = useState(false);
  const watch = useRef<IdleWatch>(undefined);
  const watches = active && !suspended;
  useEffect(() => {
    if (!watches) return;
    const idle = watchIdle(setResting);
    watch.current = idle;
    return () => {
      watch.current = undefined;
      idle.end();
    };
  }, [watches]);
  const poke = useCallback(() => watch.current?.poke(), []);
  return { saverVisible: resting && watches, poke };
}
