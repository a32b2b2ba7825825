import { useEffect, useEffectEvent } from 'react';
import { flushSync } from 'react-dom';

/**
 * Where the answer to a code shows, the first key of the next one leads back to the field, which takes it whole. Else a
 * scan would do nothing, and the next step would still go to the guest before.
 */
export function useNextCode(askAgain: () => void): void {
  const ask = useEffectEvent(askAgain);
  useEffect(() => {
    const begin = ({ key, target, ctrlKey, altKey, metaKey }: KeyboardEvent) => {
      if (key.length > 1 || key === ' ' || ctrlKey || altKey || metaKey) return;
      const isAnswering = target instanceof Element && target.closest('[role="alertdialog"]');
      if (!isAnswering) flushSync(() => ask());
    };
    document.addEventListener('keydown', begin);
    return () => document.removeEventListener('keydown', begin);
  }, []);
}
