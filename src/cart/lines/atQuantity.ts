import { promotionToItemDiscount } from '../promotions/promotionEngine.ts';
import type { CartLine, ItemDiscount } from './cartLine.ts';
import { overrideDiscount, unitBaseCents } from './linePrices.ts';

/**
 * The line at another quantity, with what is taken off it then. An amount off it was given for all its pieces: fewer keep their
 * share, and more get no more. All of it is back with the last piece that was taken out by mistake.
 */
export function atQuantity(line: CartLine, quantity: number): CartLine {
  if (quantity === line.quantity) return line;
  const { itemDiscount, overrideUnitCents, promotionRule } = line;
  const withDiscount = (discount: ItemDiscount | null | undefined): CartLine => ({
    ...line,
    quantity,
    itemDiscount: discount ?? undefined,
  });
  if (overrideUnitCents) return withDiscount(overrideDiscount({ ...line, quantity }, overrideUnitCents));
  if (promotionRule) return withDiscount(promotionToItemDiscount(promotionRule, unitBaseCents(line), quantity));
  if (itemDiscount?.type !== 'FIXED') return { ...line, quantity };
  const { fullDiscount = { cents: itemDiscount.value, quantity: line.quantity } } = line;
  const value = Math.round(fullDiscount.cents * Math.min(1, quantity / fullDiscount.quantity));
  return { ...withDiscount({ ...itemDiscount, value }), fullDiscount };
}
