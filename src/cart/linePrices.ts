import type { ItemDiscount } from './cartLine.ts';
import { roundChf5 } from './money.ts';

/** What an item discount takes off a line, brought to 5 Rappen and then held to the line. */
export function itemDiscountOffCents(lineBaseCents: number, discount: ItemDiscount | null | undefined): number {
  if (!discount || !(discount.value > 0) || !(lineBaseCents > 0)) return 0;
  const cents =
    discount.type === 'PERCENTAGE'
      ? Math.round((lineBaseCents * Math.min(100, Math.max(1, discount.value))) / 100)
      : Math.trunc(discount.value);
  return Math.min(roundChf5(cents), lineBaseCents);
}
