import { formatFrancs } from '../../money.ts';

/** "12.50"; nothing without a price. */
export const centsToStr = (cents: number | null | undefined): string => (cents == null ? '' : formatFrancs(cents));

const NUMBER = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

/** A typed price in whole Rappen, halves upward; null for a text that is none as a whole. */
export function parsePriceCents(text: string | null | undefined): number | null {
  const typed = (text ?? '').replace(',', '.').trim();
  const francs = NUMBER.test(typed) ? Number(typed) : Number.NaN;
  return francs >= 0 && Number.isFinite(francs * 100) ? Math.round(francs * 100) + 0 : null;
}
