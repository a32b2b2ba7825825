import type { CartDiscount } from '../../cart/lines/cartLine.ts';
import { typedNumber } from '../../money.ts';

/** A discount as it is typed: percent, or francs. */
export const cartDiscountText = ({ type, value, amountCents }: CartDiscount): string =>
  String(type === 'FIXED' ? amountCents / 100 : value);

/** The typed discount; null when it takes nothing off. */
export function parseCartDiscount(type: CartDiscount['type'], text: string): CartDiscount | null {
  const number = typedNumber(text);
  if (!Number.isFinite(number)) return null;
  const discount =
    type === 'FIXED'
      ? { type, value: 0, amountCents: Math.round(number * 100) }
      : { type, value: number, amountCents: 0 };
  return discount.value > 0 || discount.amountCents > 0 ? discount : null;
}
