import { messageOf } from '../../../platform/errorMessage.ts';
import { isSumUpRefundStep } from '../refundLegs.ts';
import type { CardRefundStep } from '../refundPlan.ts';
import { text } from '../refundTalk.ts';
import { type CardRefundRun, failed, type NoteRefunded, type StepResult } from './cardStep.ts';
import { refundByHand } from './manualStep.ts';
import { refundByNexi } from './nexiStep.ts';
import { refundByPostfinance } from './postfinanceStep.ts';
import { refundByWorldline } from './worldlineStep.ts';

async function refundCard(step: CardRefundStep, run: CardRefundRun, note: NoteRefunded): Promise<StepResult> {
  if (step.way === 'external') return refundByHand('ext', step, run, note);
  if (step.way !== 'terminal') return failed(text('refund_card_way_unknown'));
  if (isSumUpRefundStep(step)) return refundByHand('sumup', step, run, note);
  if (step.provider === 'postfinance') return refundByPostfinance(step, run, note);
  if (step.provider === 'nexi')
    return run.nexi ? refundByNexi(run.nexi, step, run, note) : failed(text('nexi_not_configured'));
  return run.worldline ? refundByWorldline(run.worldline, step, run, note) : failed(text('refund_tim_not_configured'));
}

/** Gives one card its money back. Never fails; `note` hears of money that went back before anybody else. */
export const runCardStep = (step: CardRefundStep, note: NoteRefunded, run: CardRefundRun): Promise<StepResult> =>
  refundCard(step, run, note).catch((error) => failed(messageOf(error), true));
