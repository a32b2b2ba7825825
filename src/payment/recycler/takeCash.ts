import { persistUnbookedRecord, type UnbookedCash, updateUnbookedRecord } from '../../cart/collected/unbookedCash.ts';
import { now } from '../../platform/clock.ts';
import { traceOnDisk } from '../../platform/storedValues.ts';
import type { CashRecyclerClient } from '../../terminals/recycler/cashRecyclerClient.ts';
import { endTransaction } from '../../terminals/recycler/endTransaction.ts';
import { hasEnded, readTransaction } from '../../terminals/recycler/machineTransaction.ts';
import type { CashRecyclerConfig } from '../../terminals/recycler/recyclerConfig.ts';
import { type CashOutcome, cashOutcomeOf, coversDue, type MovedCash } from './cashOutcome.ts';

/** One payment at the machine. */
export interface CashAttempt {
  config: CashRecyclerConfig;
  machine: CashRecyclerClient;
  dueCents: number;
  /** The lines that it pays for. */
  items: unknown;
  /** Under which machine and service know it. */
  orderRef: string;
  startedAt: number;
  /** The machine's transaction, from right before it hears of it. */
  seqNo: string;
  /** The cashier gave it up. */
  isCancelled: boolean;
  /** Ends the wait for a machine that no longer answers. */
  stopWaiting: () => void;
  /** The machine is through with it. */
  isOver: boolean;
}

/** What staff have to find again, should the sale never be booked. */
export const unbookedCashOf = (
  { seqNo, dueCents, startedAt, config }: CashAttempt,
  { cashInCents, cashOutCents }: MovedCash,
): UnbookedCash => ({
  seqNo,
  cashInCents,
  cashOutCents,
  amountCents: dueCents,
  ts: new Date(startedAt).toISOString(),
  host: config.host.trim(),
  device: config.device.trim(),
});

export interface TakenCash extends CashOutcome {
  /** The machine's words for what went wrong. */
  statusTxt: string;
}

/** Asks how a payment ended that the machine had not told the end of. */
export async function askAgain(
  { machine, seqNo, startedAt, dueCents }: CashAttempt,
  reported: MovedCash,
): Promise<TakenCash> {
  const ending = await endTransaction(machine, seqNo, startedAt);
  return { ...cashOutcomeOf(ending, reported, dueCents), statusTxt: '' };
}

/** Takes the cash for a sale. Where that fails, the machine is asked how it ended: notes may have gone in all the same. */
export async function takeCash(attempt: CashAttempt, onPaid: (cents: number) => void): Promise<TakenCash> {
  const { machine, dueCents, startedAt } = attempt;
  let reported: MovedCash = { cashInCents: 0, cashOutCents: 0 };
  const follow = ({ cashInCents, cashOutCents }: MovedCash) => {
    if (cashInCents !== reported.cashInCents || cashOutCents !== reported.cashOutCents)
      void updateUnbookedRecord(attempt.seqNo, { cashInCents, cashOutCents });
    reported = { cashInCents, cashOutCents };
    onPaid(Math.max(0, cashInCents));
  };
  /** The record is there before the machine takes anything. */
  const begin = async (seqNo: string) => {
    attempt.seqNo = seqNo;
    if (!(await persistUnbookedRecord({ ...unbookedCashOf(attempt, reported), uncertain: true }))) await traceOnDisk();
    if (attempt.isCancelled) throw new Error('cancelled before the start');
  };
  const stopped = new Promise<null>((resolve) => {
    attempt.stopWaiting = () => resolve(null);
  });
  const result = await Promise.race([
    machine.pay(dueCents, attempt.orderRef, follow, begin).catch(() => null),
    stopped,
  ]);
  if (result?.success && coversDue(result, dueCents)) return { ...result, kind: 'paid', isSure: true };

  const gaveUp = !!result && !hasEnded(readTransaction(result.raw), now() - startedAt);
  const ending = await endTransaction(machine, attempt.seqNo, startedAt);
  return {
    ...cashOutcomeOf(ending, result ?? reported, dueCents),
    statusTxt: gaveUp ? 'Timeout' : (result?.statusTxt ?? ''),
  };
}
