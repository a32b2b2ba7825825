import { messageOf } from '../../../platform/errorMessage.ts';
import type { TimTransaction } from '../../../platform/modules/worldlineTim.ts';
import { fieldsOf, textOf } from '../../../platform/outsideData.ts';
import { storage } from '../../../platform/storage.ts';
import { reportTimTxEvent } from '../../../terminals/terminalEvents.ts';
import { timConnect, timCredit, timPortOf, timReversal } from '../../../terminals/worldline/timTerminal.ts';
import type { CardRefundStep } from '../refundPlan.ts';
import { text } from '../refundTalk.ts';
import { type CardRefundRun, failed, type NoteRefunded, notStored, type StepResult } from './cardStep.ts';

/** The terminal cannot undo this charge, and has not: the card may be credited instead. */
const IRREVERSIBLE = ['WRONG_STATE', 'UNKNOWN_REFERENCE', 'REFERENCE_AGE', 'ROLLBACK_IMPOSSIBLE'];

const codeOf = (error: unknown): string => textOf(fieldsOf(error).code).toUpperCase();

function unclearReversal({ cents }: CardRefundStep, chargeRef: string, code: string): StepResult {
  reportTimTxEvent({
    type: 'REVERSAL_UNCLEAR',
    source: 'POS_REFUND',
    amountCents: cents,
    currency: 'CHF',
    terminalRef: chargeRef || null,
    note: `code=${code || 'unbekannt'}`,
  });
  return failed(text('refund_card_unclear', { code: code || text('unknown') }), true);
}

const terminalFailed = (error: unknown, unclear: boolean): StepResult =>
  failed(text('refund_terminal_failed', { error: messageOf(error) }), unclear);

/** Undoes the charge where all of it goes back, else credits the card. */
export async function refundByWorldline(
  address: string,
  step: CardRefundStep,
  run: CardRefundRun,
  note: NoteRefunded,
): Promise<StepResult> {
  const chargeRef = step.terminalRef || step.reference || '';
  const port = timPortOf(await storage.get('wordline_terminal_port').catch(() => null));
  try {
    await timConnect(address, port, { tipAllowed: false, dcc: false, posId: '1', userId: 1 });
  } catch (error) {
    return terminalFailed(error, false);
  }
  if (!(await run.mayMove(step, chargeRef))) return notStored();

  let result: TimTransaction | undefined;
  if (step.fullLeg && chargeRef) {
    try {
      result = await timReversal(step.cents, 'CHF', chargeRef);
    } catch (error) {
      const code = codeOf(error);
      // After an earlier try the refusal may mean that the charge is undone already.
      const mayCredit = IRREVERSIBLE.some((word) => code.includes(word)) && run.triedBefore !== step.paymentId;
      if (!mayCredit) return unclearReversal(step, chargeRef, code);
    }
  }
  try {
    result ??= await timCredit(step.cents, 'CHF');
  } catch (error) {
    return terminalFailed(error, true);
  }
  if (!result.approved || !result.committed) {
    if (!result.approved) run.nothingMoved();
    return failed(text('refund_card_unconfirmed'), !!result.approved);
  }
  await note(result.sixTrxRefNum || result.acqTransRef || result.trmTransRef || chargeRef, chargeRef);
  return { ok: true };
}
