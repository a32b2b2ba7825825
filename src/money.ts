export const CURRENCY = 'CHF';

/** To the nearest 5 Rappen, halves upward. */
export const roundChf5 = (cents: number): number => Math.round(cents / 5) * 5 + 0;
export const swissRound = roundChf5;

/** "12.50", "-2.50". */
export const formatFrancs = (cents: number): string => (cents / 100).toFixed(2);

/** "CHF 12.50", "CHF -2.50". */
export const formatChf = (cents: number): string => `${CURRENCY} ${formatFrancs(cents)}`;

/** The same, or a dash for an amount that nobody knows: CHF 0.00 would be believed. */
export const knownChf = (cents: number | null | undefined): string => (cents == null ? '—' : formatChf(cents));

/** The thousands of "1,250.50" and of "1.250,50": another mark follows them. */
const GROUPED = /^\d{1,3}((,\d{3})+(?=\.)|(\.\d{3})+(?=,))/;

/** The number with which a typed text begins, with a comma or a point; NaN without one. */
export const typedNumber = (text: string): number =>
  Number.parseFloat(text.replace(GROUPED, (thousands) => thousands.replace(/[.,]/g, '')).replace(',', '.'));

/** The same as an amount in Rappen; 0 without one. */
export const typedAmountCents = (text: string): number => Math.max(0, wholeCents(typedNumber(text) * 100));

/** The number that a typed text is as a whole: 0 when nothing was typed, NaN for anything that is no number. */
export function wholeTextNumber(text: string): number {
  const number = text.replace(',', '.').trim();
  if (!number) return 0;
  return /^[+-]?(\d+\.?\d*|\.\d+)$/.test(number) ? Number(number) : Number.NaN;
}

/** The same francs in Rappen, halves upward; null for what is no number. */
export function toCents(francs: string): number | null {
  const number = wholeTextNumber(francs);
  return Number.isNaN(number) ? null : Math.round(number * 100) + 0;
}

/** A number from a record; 0 for anything that is none. */
export function amountOf(value: unknown): number {
  const amount = Number(value ?? 0);
  return Number.isFinite(amount) ? amount : 0;
}

/** An amount from a record, to the nearest whole Rappen, halves upward. */
export const wholeCents = (value: unknown): number => Math.round(amountOf(value)) + 0;

/** A whole number from a record, also one given as text; null for anything else. */
export function wholeNumberOf(value: unknown): number | null {
  const number = typeof value === 'string' && value.trim() ? Number(value) : value;
  return Number.isInteger(number) ? (number as number) : null;
}
