import { formatFrancs } from '../../money.ts';
import { now } from '../../platform/clock.ts';
import { showAlert } from '../../platform/notices.ts';
import { type CardRefundDoneRecord, doneCentsOf, doneLegsOf, rememberCardRefundDone } from './cardRefundDone.ts';
import { doneWith, forgetOpenCardRefund, type OpenCardRefund, rememberOpenCardRefund } from './openCardRefund.ts';
import { type CardRefund, prepareCardSteps } from './prepareCardSteps.ts';
import { refundOpenBlocked } from './refundGuards.ts';
import { cardDigits, EXT_TERMINAL_REFUND_PROVIDER, refundCentsOf, wayName } from './refundLegs.ts';
import type { CardRefundStep } from './refundPlan.ts';
import { askChoice, refuse, tellError, text } from './refundTalk.ts';
import type { CardRefundRun, StepResult } from './steps/cardStep.ts';
import { missingForSteps } from './steps/preflight.ts';
import { runCardStep } from './steps/runCardStep.ts';

/** Notes what cards have got, and with it that the credit is no longer open. */
export async function markCardRefunded(record: CardRefundDoneRecord): Promise<void> {
  const [stored] = await Promise.all([rememberCardRefundDone(record), forgetOpenCardRefund(record.orderId)]);
  if (!stored) console.error('[Refund] Merker «Karte erstattet» NICHT dauerhaft gespeichert');
}

/** After a card that got nothing, while others have. Answers whether the rest is paid out in cash, and the refund booked now. */
async function restInCash(result: StepResult & { ok: false }, doneCents: number): Promise<boolean> {
  const title = text('refund_card_partial_title');
  const about = { done: formatFrancs(doneCents), error: result.message ?? '' };
  if (result.indeterminate) {
    showAlert(title, text('refund_card_partial_unclear', about));
    return false;
  }
  const answer = await askChoice(title, text('refund_card_partial_msg', about), [
    { key: 'later', label: 'refund_card_partial_later', cancel: true },
    { key: 'cash', label: 'refund_card_partial_cash' },
  ]);
  if (answer === 'later') showAlert(title, text('refund_card_partial_saved', about));
  return answer === 'cash';
}

export interface CardsRefunded {
  done: CardRefundDoneRecord | null;
  planned: boolean;
  isScheduled: boolean;
}

/** Gives the cards their money back, one after the other; null, and said, when nothing is to be booked now. */
export async function refundCards(
  refund: CardRefund,
  { triedBefore, saidByStaff }: Pick<CardRefundRun, 'triedBefore' | 'saidByStaff'>,
): Promise<CardsRefunded | null> {
  const { order } = refund;
  const prepared = await prepareCardSteps(refund);
  if (!prepared) return null;
  // Somebody else may have taken the register over while a question stood there.
  if (refundOpenBlocked(order)) return null;
  const { steps, planned } = prepared;
  let { done } = refund;

  const openOf = (step: CardRefundStep, key: string): OpenCardRefund => ({
    orderId: order.id,
    paymentId: step.paymentId,
    cents: step.cents,
    provider: step.way === 'external' ? EXT_TERMINAL_REFUND_PROVIDER : step.provider,
    key,
    planned,
    last: step === steps.at(-1),
    card: wayName(step.paymentTypeName) + cardDigits(step.cardLast4),
    at: new Date(now()).toISOString(),
  });
  const run: CardRefundRun = {
    order,
    planned,
    refundedUnits: (order.items ?? []).reduce((units, line) => units + refundCentsOf(line.refundedQuantity), 0),
    isScheduled: false,
    triedBefore,
    saidByStaff,
    mayMove: (step, key) => rememberOpenCardRefund(openOf(step, key)),
    nothingMoved: () => void forgetOpenCardRefund(order.id),
    note: (step, reference, key) => {
      done = doneWith(done, openOf(step, key), reference);
      return markCardRefunded(done);
    },
  };
  const missing = await missingForSteps(steps, planned);
  if (missing) {
    refuse(missing);
    return null;
  }

  for (const step of steps) {
    const result = await runCardStep(step, run);
    if (result.ok) continue;
    const legs = doneLegsOf(done);
    if (!done || !legs.length) {
      if (result.message) tellError(result.message);
      return null;
    }
    if (!(await restInCash(result, doneCentsOf(legs)))) return null;
    done = { ...done, complete: true };
    await markCardRefunded(done);
    break;
  }
  return { done, planned, isScheduled: run.isScheduled };
}
