import { formatFrancs } from '../../../money.ts';
import { textOf } from '../../../platform/outsideData.ts';
import { cardDigits, EXT_TERMINAL_REFUND_REF } from '../refundLegs.ts';
import type { CardRefundStep } from '../refundPlan.ts';
import { askChoice, text } from '../refundTalk.ts';
import { type CardRefundRun, failed, type NoteRefunded, type StepResult } from './cardStep.ts';

/** Staff refund on a device that the register does not control, and say so. */
export async function refundByHand(
  device: 'ext' | 'sumup',
  step: CardRefundStep,
  { planned }: CardRefundRun,
  note: NoteRefunded,
): Promise<StepResult> {
  if (!planned) return failed(text(`refund_${device}_server_old`));
  const amount = formatFrancs(step.cents);
  const name = textOf(step.paymentTypeName);
  const title = text(`refund_${device}_title`);
  const about = { amount, name: name || '–', card: (name || 'SumUp') + cardDigits(step.cardLast4) };
  const goesOn = await askChoice(title, text(`refund_${device}_instruction`, about), [
    { key: 'cancel', cancel: true },
    { key: 'continue', label: `refund_${device}_continue` },
  ]);
  const isDone =
    goesOn === 'continue' &&
    (await askChoice(title, text(`refund_${device}_confirm_q`, { amount }), [
      { key: 'no', cancel: true },
      { key: 'yes' },
    ])) === 'yes';
  if (!isDone) return failed(text(`refund_${device}_not_confirmed`));
  await note(EXT_TERMINAL_REFUND_REF, '');
  return { ok: true };
}
