import { useCallback, useEffect, useRef } from 'react';

/**
 * Call the answer before asking the service for something. What it gives tells whether the reply still counts: nothing
 * newer was asked for, and the component is still shown. A late one belongs to the guest before.
 */
export function useLatest(): () => () => boolean {
  const newest = useRef(0);
  useEffect(
    () => () => {
      newest.current += 1;
    },
    [],
  );
  return useCallback(() => {
    newest.current += 1;
    const own = newest.current;
    return () => newest.current === own;
  }, []);
}
