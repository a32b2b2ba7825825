import { useCallback, useEffect, useRef, useState } from 'react';
import { useAuthStore } from '../authStore.ts';

/**
 * A try to sign in, with its progress and its failure. It resolves with nothing when a newer try was made meanwhile. Once
 * it is ended, or its view is left, its answer signs nobody in any more.
 */
export function useAttempt() {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState('');
  const newest = useRef(0);
  const end = useCallback(() => {
    newest.current += 1;
    setBusy(false);
    useAuthStore.getState().cancelSignIn();
  }, []);
  useEffect(() => end, [end]);
  /** Asks in several steps look between them whether anybody still waits. */
  const attempt = async <Result>(signIn: (isWanted: () => boolean) => Promise<Result>): Promise<Result | undefined> => {
    newest.current += 1;
    const own = newest.current;
    const isWanted = () => newest.current === own;
    setError('');
    setBusy(true);
    const result = await signIn(isWanted);
    if (!isWanted()) return undefined;
    setBusy(false);
    return result;
  };
  return { busy, error, setError, attempt, end };
}
