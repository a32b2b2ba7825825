import { useEffect, useRef, useState } from 'react';
import { showToast } from '../../platform/notices.ts';

/** Why something failed, to be shown beside its button. Once that has gone, a toast tells it. */
export function useLateError(): [error: string, setError: (text: string) => void] {
  const [error, setError] = useState('');
  const isShown = useRef(false);
  useEffect(() => {
    isShown.current = true;
    return () => {
      isShown.current = false;
    };
  }, []);
  const tell = (text: string) => {
    setError(text);
    if (text && !isShown.current) showToast(text, { error: true });
  };
  return [error, tell];
}
