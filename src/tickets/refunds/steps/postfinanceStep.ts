/*
 * Sends one card's refund to the service and sorts the answer into done, refused or unclear.
 * run.mayMove has to agree before the request, and the refund is noted as soon as an accepted
 * state comes back. Only a sure refusal reports that nothing moved.
 */
import { messageOf } from '../../../platform/errorMessage.ts';
import { fieldsOf, filledText, textOf } from '../../../platform/outsideData.ts';
import { api } from '../../../service/api.ts';
import { ApiFailure } from '../../../service/apiFailure.ts';
import { isPermanentClientError } from '../../../service/queue/replayRules.ts';
import { type CardRefundStep, stepKey } from '../refundPlan.ts';
import { text } from '../refundTalk.ts';
import { type CardRefundRun, failed, type NoteRefunded, notStored, type StepResult } from './cardStep.ts';

const ACCEPTED = ['SUCCESSFUL', 'SCHEDULED', 'PENDING'];

/** Refunds through the service, which knows a repeated refund by its name. */
export async function refundByPostfinance(
  step: CardRefundStep,
  run: CardRefundRun,
  note: NoteRefunded,
): Promise<StepResult> {
  const { order, planned, refundedUnits } = run;
  // Order "o" with 2 units already taken back gives "vn-refund-o-r2" for the first step and
  // "vn-refund-o-r2-l2" for the second. The name stays the same on a repeat until more units are
  // refunded.
  const key = stepKey(`vn-refund-${order.id}-r${refundedUnits}`, step.planIndex);
  const transactionId = textOf(step.terminalRef);
  if (!(await run.mayMove(step, key))) return notStored();
  try {
    const { data } = await api.post('/pos/postfinance/refund', {
      transactionId,
      amountCents: step.cents,
      externalId: key,
      reference: order.orderNumber,
      ...(planned && { orderId: order.id }),
    });
    const answer = fieldsOf(data);
    const state = textOf(answer.state).toUpperCase();
    if (!ACCEPTED.includes(state)) {
      if (state === 'FAILED') run.nothingMoved();
      // Any state but FAILED, even an empty one, leaves open whether money moved.
      return failed(text('refund_pf_unconfirmed', { state: state || text('unknown') }), state !== 'FAILED');
    }
    if (state !== 'SUCCESSFUL') run.isScheduled = true;
    // Without a refundId, the payment's transaction serves as the reference.
    await note(textOf(answer.refundId) || transactionId, key);
    return { ok: true };
  } catch (error) {
    const response = error instanceof ApiFailure ? error.response : undefined;
    // A refusal of this try says nothing of an earlier one without outcome.
    const unclear = !isPermanentClientError(response?.status) || run.triedBefore === step.paymentId;
    if (!unclear) run.nothingMoved();
    const { error: code, message } = fieldsOf(response?.data);
    const reason = filledText(code) ?? filledText(message) ?? messageOf(error);
    return failed(text('refund_pf_failed', { error: reason }), unclear);
  }
}
