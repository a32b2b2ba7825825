/*
 * Refunds one card on a Nexi terminal and tells whether money may have moved. The gate comes first
 * and can stop the step or find the refund already done; then run.mayMove has to agree, and only
 * then is the terminal asked. The refund is noted while the exchange still runs, and errors from
 * there on pass through resultOfFailure.
 */
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { messageOf } from '../../../platform/errorMessage.ts';
import { showAlert } from '../../../platform/notices.ts';
import { printTerminalReceipts } from '../../../printing/terminalReceipts.ts';
import type { NexiConfig } from '../../../terminals/nexi/nexiConfig.ts';
import { NexiError, type NexiErrorCode } from '../../../terminals/nexi/nexiExchange.ts';
import { startNexiListener } from '../../../terminals/nexi/nexiListener.ts';
import { nexiRefund } from '../../../terminals/nexi/nexiTerminal.ts';
import { gateNexiRefund } from '../../../terminals/nexi/refundGate.ts';
import { type CardRefundStep, stepKey } from '../refundPlan.ts';
import { text } from '../refundTalk.ts';
import { type CardRefundRun, failed, type NoteRefunded, notStored, type StepResult } from './cardStep.ts';

/** Why the terminal never got to the card. */
const NOT_ASKED: Record<NexiErrorCode, string> = {
  NEXI_BUSY: 'nexi_terminal_busy',
  NEXI_PURCHASE_PENDING: 'nexi_refund_blocked_purchase_pending',
  NEXI_UNREACHABLE: 'nexi_terminal_unavailable',
};

function resultOfFailure(error: unknown, run: CardRefundRun): StepResult {
  const { code, indeterminate } = error instanceof NexiError ? error : {};
  // This has to come before nothingMoved, which must not be reported while the outcome is open.
  if (indeterminate) return failed(`${messageOf(error)} ${text('refund_not_booked')}`, true);
  if (code) run.nothingMoved();
  const reason = code ? text(NOT_ASKED[code]) : messageOf(error);
  // An error without a code counts as indeterminate too, as nothing shows how far the terminal
  // got.
  return failed(text('refund_nexi_failed', { error: reason }), code !== 'NEXI_UNREACHABLE');
}

export async function refundByNexi(
  config: NexiConfig,
  step: CardRefundStep,
  run: CardRefundRun,
  note: NoteRefunded,
): Promise<StepResult> {
  // For order 1042 the first step is "refund-1042" and the second "refund-1042-l2". A repeated try
  // gets the same name, by which the gate can find it.
  const reference = stepKey(`refund-${run.order.orderNumber}`, step.planIndex);
  const { t } = useLanguageStore.getState();
  const gate = await gateNexiRefund({ cfg: config, t, alert: showAlert, reference, amountCents: step.cents });
  if (gate.action === 'stop') return { ok: false, indeterminate: true, shown: true };
  // The money went back in an earlier try, so it is only noted and the terminal is not asked
  // again.
  if (gate.action === 'already_done') {
    await note(gate.terminalRef, reference);
    return { ok: true };
  }

  if (!(await run.mayMove(step, reference))) return notStored();
  startNexiListener(config.listenPort, config.workstationId, config.terminalIp);
  let noted: Promise<void> | undefined;
  try {
    // The callback does not wait for the note; its promise is kept so that it can be awaited
    // below.
    const takeCard = ({ terminalRef }: { terminalRef: string }) => {
      noted = note(terminalRef, reference);
    };
    const answer = await nexiRefund(config, step.cents, { reference, takeCard });
    if (!answer.card) {
      const { overallResult, declineInfo } = answer;
      // A success with nothing to know it by may well be one.
      const unclear = overallResult === 'Success';
      if (!unclear) run.nothingMoved();
      const result = [overallResult, declineInfo].filter(Boolean).join(', ');
      return failed(text('refund_nexi_unconfirmed', { result }), unclear);
    }
    // Success is told only once the note is finished. If noting fails, the catch below answers
    // instead.
    await noted;
    // Not awaited, so printing does not hold up the result.
    void printTerminalReceipts('Nexi', answer.cardholderReceipt, answer.merchantReceipt);
    return { ok: true };
  } catch (error) {
    return resultOfFailure(error, run);
  }
}
