/** To the nearest 5 Rappen, halves upward. */
export const roundChf5 = (cents: number): number => Math.round(cents / 5) * 5 + 0;

/** "CHF 12.50", "CHF -2.50". */
export const formatChf = (cents: number): string => `CHF ${(cents / 100).toFixed(2)}`;
