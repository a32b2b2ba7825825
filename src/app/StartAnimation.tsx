import { useEffect } from 'react';

/** The opening picture above everything while the main part loads. There is none yet: it ends at once. */
export function StartAnimation({ onDone }: { onDone: () => void }) {
  useEffect(onDone, [onDone]);
  return null;
}
