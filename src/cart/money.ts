export const CURRENCY = 'CHF';

/** To the nearest 5 Rappen, halves upward. */
export const roundChf5 = (cents: number): number => Math.round(cents / 5) * 5 + 0;
export const swissRound = roundChf5;

/** "12.50", "-2.50". */
export const formatFrancs = (cents: number): string => (cents / 100).toFixed(2);

/** "CHF 12.50", "CHF -2.50". */
export const formatChf = (cents: number): string => `${CURRENCY} ${formatFrancs(cents)}`;

/** An amount from a record, to the nearest whole Rappen, halves upward; 0 for anything that is no number. */
export function wholeCents(value: unknown): number {
  const cents = Math.round(Number(value ?? 0));
  return Number.isFinite(cents) ? cents + 0 : 0;
}
