/*
 * Leads staff through a refund on a device of its own by two questions, and notes it only after
 * both are agreed to. Without a plan from the service it ends before the first.
 */
import { formatFrancs } from '../../../money.ts';
import { cardDigits, EXT_TERMINAL_REFUND_REF, wayName } from '../refundLegs.ts';
import type { CardRefundStep } from '../refundPlan.ts';
import { askChoice, text } from '../refundTalk.ts';
import { type CardRefundRun, failed, type StepResult } from './cardStep.ts';

/** Staff refund on a device that the register does not control, and say so. */
export async function refundByHand(
  texts: 'refund_ext' | 'refund_sumup',
  step: CardRefundStep,
  run: CardRefundRun,
): Promise<StepResult> {
  if (!run.planned) return failed(text(`${texts}_server_old`));
  const amount = formatFrancs(step.cents);
  const name = wayName(step.paymentTypeName);
  const title = text(`${texts}_title`);
  const about = { amount, name: name || '–', card: (name || 'SumUp') + cardDigits(step.cardLast4) };
  const goesOn = await askChoice(title, text(`${texts}_instruction`, about), [
    { key: 'cancel', cancel: true },
    { key: 'continue', label: `${texts}_continue` },
  ]);
  // The second question comes only after "continue". Turning down either one ends as not
  // confirmed, with nothing noted.
  const isDone =
    goesOn === 'continue' &&
    (await askChoice(title, text(`${texts}_confirm_q`, { amount }), [{ key: 'no', cancel: true }, { key: 'yes' }])) ===
      'yes';
  if (!isDone) return failed(text(`${texts}_not_confirmed`));
  // No terminal reports a reference here, so a fixed one is noted, with an empty key.
  await run.note(step, EXT_TERMINAL_REFUND_REF, '');
  return { ok: true };
}
