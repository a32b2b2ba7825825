import { type Fields, isRecord } from '../../platform/outsideData.ts';
import { figureOf } from './report/figures.ts';

/*
 * A day may be closed without a count, but only on purpose, and its report must then say "not counted": a counted zero
 * would book all of the cash as missing.
 */

/** How the cash was counted: by pieces, by amounts, or as one total. */
export type CountMode = 'count' | 'amount' | 'manual';
export type CountState = 'counted' | 'not_counted';

export interface ZCloseBody {
  actualCashCents: number | null;
  cashCounted: boolean;
  notes: string;
  forceCloseWithOpenTickets?: true;
}

export const hasAppliedCount = (mode: unknown): mode is CountMode =>
  mode === 'count' || mode === 'amount' || mode === 'manual';

/** What to ask before the close: whether to count at all, whether nothing is right, or neither. */
export function zCloseGate(mode: unknown, countedCents: unknown, expectedCents: unknown) {
  if (!hasAppliedCount(mode)) return 'choose';
  return !figureOf(countedCents) && (figureOf(expectedCents) ?? 0) > 0 ? 'confirm_zero' : 'ok';
}

export const zCloseBody = (state: CountState, countedCents: unknown, notes: unknown, force = false): ZCloseBody => ({
  actualCashCents: state === 'counted' ? Math.max(0, figureOf(countedCents) ?? 0) : null,
  cashCounted: state === 'counted',
  notes: typeof notes === 'string' ? notes : '',
  ...(force && { forceCloseWithOpenTickets: true }),
});

/** Whether a sealed report stands for a close without count. A field that is missing does not say so. */
export const zCashNotCounted = (report: unknown): boolean =>
  isRecord(report) && (report.cashCounted === false || report.cashCountCents === null);

/** An older service seals a close without count as a count of 0.00. */
export const zServerSealedCountDespiteNoCount = (answer: unknown, state: CountState): answer is Fields =>
  state === 'not_counted' && isRecord(answer) && figureOf(answer.cashCountCents) !== null;
