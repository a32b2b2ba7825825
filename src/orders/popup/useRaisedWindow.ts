import { useEffect, useState } from 'react';
import { useAuthStore } from '../../session/authStore.ts';

/** The key of a popup's window: a new one each time the register locks, so that it opens again, above the lock. */
export function useRaisedWindow(): number {
  const isLocked = useAuthStore((state) => state.isLocked);
  const [window, setWindow] = useState(0);
  useEffect(() => {
    if (isLocked) setWindow((last) => last + 1);
  }, [isLocked]);
  return window;
}
