import { useEffect, useRef, useState } from 'react';

/**
 * A try to sign in, with its progress and its failure. It resolves with nothing when a newer try was made meanwhile, or
 * when its view is closed.
 */
export function useAttempt() {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const newest = useRef(0);
  useEffect(
    () => () => {
      newest.current = 0;
    },
    [],
  );
  const attempt = async <Result>(signIn: () => Promise<Result>): Promise<Result | undefined> => {
    const own = ++newest.current;
    setError('');
    setBusy(true);
    const result = await signIn();
    if (newest.current !== own) return undefined;
    setBusy(false);
    return result;
  };
  return { busy, error, setError, attempt };
}
