import type { Ending } from '../../terminals/recycler/endTransaction.ts';
import { keptCents } from '../../terminals/recycler/machineTransaction.ts';

/** The machine has no smaller coin. */
const TOLERANCE_CENTS = 5;

export interface MovedCash {
  cashInCents: number;
  cashOutCents: number;
}

export interface CashOutcome extends MovedCash {
  /** "paid": the machine kept what was due. "kept": it kept cash, and nobody can say for what. */
  kind: 'paid' | 'kept' | 'nothing';
  /** False: it may still turn out otherwise. */
  isSure: boolean;
}

export const coversDue = (moved: MovedCash, dueCents: number): boolean =>
  keptCents(moved) >= dueCents - TOLERANCE_CENTS;

/** What became of the cash of a payment that nobody waits for any more. Without an answer the last report decides. */
export function cashOutcomeOf({ state, last }: Ending, reported: MovedCash, dueCents: number): CashOutcome {
  const { cashInCents, cashOutCents } = last ?? reported;
  const kept = keptCents({ cashInCents, cashOutCents });
  const isPaid = state === 'ended' && last?.status === 0 && Math.abs(kept - dueCents) <= TOLERANCE_CENTS;
  return {
    kind: kept === 0 ? 'nothing' : isPaid ? 'paid' : 'kept',
    isSure: state !== 'open',
    cashInCents,
    cashOutCents,
  };
}
