import { type RefObject, useLayoutEffect, useState } from 'react';
import { after } from '../../platform/clock.ts';
import { SETTLE_MS } from '../../ui/dialogs/useSettled.ts';

/**
 * A tap means what was there: right after something has come, changed or gone, its place takes none. It keeps its height
 * as long. Each value given here stands for another content; null for none.
 */
export function useSettling(place: RefObject<HTMLElement | null>, content: string | null): boolean {
  const [settled, setSettled] = useState<string | null>(null);
  useLayoutEffect(
    () =>
      after(SETTLE_MS, () => {
        setSettled(content);
        if (place.current) place.current.style.minHeight = content === null ? '' : `${place.current.offsetHeight}px`;
      }),
    [place, content],
  );
  return settled !== content;
}
