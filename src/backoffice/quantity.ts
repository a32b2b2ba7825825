import { amountOf } from '../money.ts';

/** "2", "1.5", "0.125"; with a unit "2.5 kg". What cannot be read counts as 0. */
export function fmtQty(quantity: unknown, unit?: string | null): string {
  const number = String(Number(amountOf(quantity).toFixed(3)) + 0);
  return unit ? `${number} ${unit}` : number;
}

/** A change of stock: the same, with "+" before what came in. */
export const fmtDelta = (quantity: unknown): string => (amountOf(quantity) > 0 ? '+' : '') + fmtQty(quantity);
