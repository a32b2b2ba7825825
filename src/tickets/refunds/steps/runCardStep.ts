import { textOf } from '../../../platform/outsideData.ts';
import { inOneStep } from '../../../platform/storedValues.ts';
import { printTerminalReceipts } from '../../../printing/terminalReceipts.ts';
import type { RefundOutcome, RefundWish, TerminalTalk } from '../../../terminals/cardDriver.ts';
import { refundsOf } from '../refundLegs.ts';
import { type CardRefundStep, stepKey } from '../refundPlan.ts';
import { text } from '../refundTalk.ts';
import { type CardRefundRun, failed, type StepResult } from './cardStep.ts';
import { refundByHand } from './manualStep.ts';

/** The terminal itself shows what it waits for. */
const terminalTalk: TerminalTalk = { say: () => {}, print: (receipts) => void printTerminalReceipts(receipts) };

const wishOf = (step: CardRefundStep, run: CardRefundRun): RefundWish => ({
  cents: step.cents,
  orderId: run.order.id,
  orderNumber: run.order.orderNumber,
  terminalRef: textOf(step.terminalRef),
  chargeRef: step.reference ?? '',
  isWhole: step.fullLeg,
  isPlanned: run.planned,
  isRepeated: run.triedBefore === step.paymentId,
  refundedUnits: run.refundedUnits,
  nameOf: (refund) => stepKey(refund, step.planIndex),
});

/** What went back to a card is noted before anything else is done. */
async function take(
  outcome: RefundOutcome,
  key: string,
  step: CardRefundStep,
  run: CardRefundRun,
): Promise<StepResult> {
  if (outcome.kind === 'failed') {
    const { text: message, isUnclear, nothingMoved } = outcome;
    // What comes of this try says nothing of the one before, and staff may have read the wrong receipt.
    const isOpen = run.saidByStaff && run.triedBefore === step.paymentId;
    if (nothingMoved && !isOpen) run.nothingMoved();
    return { ok: false, indeterminate: isUnclear || isOpen, ...(message && { message }) };
  }
  const { reference, isScheduled, receipts, forget } = outcome;
  if (isScheduled) run.isScheduled = true;
  let noted: Promise<void> | undefined;
  await inOneStep(() => {
    noted = run.note(step, reference, key);
    forget?.();
  });
  await noted;
  if (receipts) terminalTalk.print(receipts);
  return { ok: true };
}

async function refundCard(step: CardRefundStep, run: CardRefundRun): Promise<StepResult> {
  if (step.way === 'unknown') return failed(text('refund_card_way_unknown'));
  const refunds = refundsOf(step);
  if (typeof refunds === 'string') return refundByHand(refunds, step, run);
  const start = await refunds.begin(wishOf(step, run), terminalTalk);
  const { key } = start;
  if ('kind' in start) return take(start, key, step, run);
  // Where the device cannot note what the terminal is about to do, it does nothing. An earlier try may have moved money.
  if (!(await run.mayMove(step, key)))
    return failed(`${text('save_failed')}. ${text('refund_not_booked')}`, run.triedBefore === step.paymentId);
  return take(await start.move(), key, step, run);
}

/** Gives one card its money back. Never fails. */
export const runCardStep = (step: CardRefundStep, run: CardRefundRun): Promise<StepResult> =>
  refundCard(step, run).catch((error) => {
    console.error('[Refund]', error);
    return failed(text('refund_card_unclear', { code: text('unknown') }), true);
  });
