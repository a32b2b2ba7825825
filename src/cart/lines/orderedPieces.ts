import { lineKey } from '../../service/orders/lineUnits.ts';
import { atQuantity } from './atQuantity.ts';
import type { CartLine } from './cartLine.ts';
import { parkLinesOf } from './parkLines.ts';

const dishOf = (line: CartLine): string => parkLinesOf([line]).map(lineKey).join();

/**
 * What a line becomes once it is wanted otherwise. Some of its pieces may have been ordered before, and be eaten by now: then
 * the wish is for those that come now.
 */
export function wantedOtherwise(line: CartLine, wanted: CartLine): CartLine[] {
  const pieces = line.orderedPieces ?? 0;
  if (!pieces || pieces >= wanted.quantity || dishOf(wanted) === dishOf(line)) return [wanted];
  const { key: _, ...before } = atQuantity(line, pieces);
  return [before, { ...atQuantity(wanted, wanted.quantity - pieces), orderedPieces: 0 }];
}
