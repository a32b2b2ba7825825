import type { CartLine } from '../../cart/lines/cartLine.ts';

/**
 * The key of the line that stands open after a change of the cart: the one that somebody touched last. It is new, or has other
 * pieces than before; of a ticket that was loaded, none is.
 */
export function openLineAfter(
  open: number | undefined,
  before: readonly CartLine[],
  now: readonly CartLine[],
): number | undefined {
  const pieces = new Map(before.map(({ key, quantity }) => [key, quantity]));
  const touched = now.findLast(({ key, quantity }) => pieces.get(key) !== quantity);
  if (!touched) return open;
  const isLoaded = !!touched.orderedPieces && !pieces.has(touched.key);
  return isLoaded ? undefined : touched.key;
}
