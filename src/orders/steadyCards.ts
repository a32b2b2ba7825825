import { useCallback, useLayoutEffect, useRef } from 'react';
import { now } from '../platform/clock.ts';
import { SETTLE_MS } from '../ui/dialogs/useSettled.ts';

/**
 * Orders come and go while somebody reads. A card that has just taken the place of another takes no tap for a moment: the
 * finger meant the one before. `ids` are those of a list, from its first place to the last.
 */
export function useSteadyCards(ids: readonly string[]): (id: string) => boolean {
  const places = useRef<{ id: string; since: number }[]>([]);
  const listed = ids.join('\n');
  useLayoutEffect(() => {
    const before = places.current;
    places.current = listed.split('\n').map((id, index) => {
      const held = before[index];
      return held?.id === id ? held : { id, since: held?.id ? now() : 0 };
    });
  }, [listed]);
  return useCallback((id) => {
    const place = places.current.find((each) => each.id === id);
    return !place || now() - place.since >= SETTLE_MS;
  }, []);
}
