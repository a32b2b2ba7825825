import type { Translate } from '../../i18n/languageStore.ts';
import { formatFrancs, wholeCents } from '../../money.ts';
import { inOneStep } from '../../platform/storedValues.ts';
import type { NexiConfig } from './nexiConfig.ts';
import { clearNexiPending, getNexiPending, type NexiPendingMarker, nexiPendingIsRefund } from './nexiPending.ts';
import { type NexiRefundRecovery, nexiRecoverPendingRefund } from './nexiRecovery.ts';
import { findNexiRefundUnbooked, rememberNexiRefundUnbooked } from './unbookedRefunds.ts';

/*
 * Before a card is credited, or charged, the register finds out what became of an earlier credit without an answer: no
 * card is credited twice, and what the terminal carried out is booked.
 */

export interface RefundTalk {
  cfg: NexiConfig;
  lang?: string | undefined;
  t: Translate;
  alert: (title: string, text: string) => void;
}

export type RefundGateResult =
  /** The card has its money: only the booking is missing, under this reference. */
  { action: 'already_done'; terminalRef: string } | { action: 'proceed' | 'stop' };

const referenceOf = (requestId: string): string => `RLM-${requestId}`;

/** Says what was found out about an earlier refund; `warns` where somebody has to do something about it. */
function tell({ t, alert }: RefundTalk, key: string, pending?: Partial<NexiPendingMarker>, warns = true): void {
  const title = t('nexi_refund_recovery_title');
  const amount = formatFrancs(wholeCents(pending?.amountCents));
  alert(warns ? `⚠️ ${title}` : title, t(key, { amount, reference: pending?.reference || '–' }));
}

/** A terminal that answers, and still cannot tell, has forgotten it: only its receipt knows. */
const cannotBeKnown = (found: NexiRefundRecovery): boolean =>
  found.status === 'unclear' ||
  (found.status === 'unknown' && !!found.answered && found.answered !== 'DeviceUnavailable');

async function askForReceipt(talk: RefundTalk, pending: NexiPendingMarker): Promise<void> {
  await clearNexiPending();
  tell(talk, 'nexi_refund_unclear', pending);
}

/** The refund goes from the marker to the list of those that wait for their booking. */
async function listAsUnbooked({ requestId, amountCents, at, reference = '' }: NexiPendingMarker): Promise<void> {
  await inOneStep(() => {
    void rememberNexiRefundUnbooked({ reference, amountCents, requestId, at });
    void clearNexiPending();
  });
}

/** Asked before each credit. */
export async function gateNexiRefund(
  talk: RefundTalk & { reference: string; amountCents: number },
): Promise<RefundGateResult> {
  const { cfg, lang, reference, amountCents } = talk;
  const unbooked = await findNexiRefundUnbooked(reference, amountCents);
  if (unbooked) {
    tell(talk, 'nexi_refund_already_done', unbooked, false);
    return { action: 'already_done', terminalRef: referenceOf(unbooked.requestId) };
  }
  const pending = await getNexiPending();
  if (!pending) return { action: 'proceed' };
  if (!nexiPendingIsRefund(pending)) {
    tell(talk, 'nexi_refund_blocked_purchase_pending');
    return { action: 'stop' };
  }
  const found = await nexiRecoverPendingRefund(cfg, lang);
  if (found.status === 'none' || found.status === 'not_done') return { action: 'proceed' };
  if (cannotBeKnown(found)) {
    await askForReceipt(talk, pending);
    return { action: 'stop' };
  }
  if (found.status === 'unknown') {
    tell(talk, 'nexi_refund_recovery_unknown');
    return { action: 'stop' };
  }
  // It stays listed until its booking: a kill right now would have the card credited again.
  await listAsUnbooked(pending);
  if (pending.reference === reference && pending.amountCents === amountCents) {
    tell(talk, 'nexi_refund_already_done', pending, false);
    return { action: 'already_done', terminalRef: referenceOf(pending.requestId) };
  }
  tell(talk, 'nexi_refund_done_unbooked', pending);
  return { action: 'stop' };
}

/** Asked before a charge, when an earlier refund has no answer yet. After "stop" the caller says why. */
export async function resolveNexiRefundBeforePurchase(talk: RefundTalk): Promise<'continue' | 'stop'> {
  const found = await nexiRecoverPendingRefund(talk.cfg, talk.lang);
  if (found.status === 'none' || found.status === 'not_done') return 'continue';
  if (cannotBeKnown(found)) await askForReceipt(talk, found.pending);
  else if (found.status === 'unknown') return 'stop';
  else {
    await listAsUnbooked(found.pending);
    tell(talk, 'nexi_refund_done_unbooked', found.pending);
  }
  return 'continue';
}

let lastHinted: string | undefined;

/** Tells of a payment or refund that was cut off, once for each; whether it did. */
export function showNexiPendingHint(
  pending: NexiPendingMarker | null,
  { t, alert }: Pick<RefundTalk, 't' | 'alert'>,
): boolean {
  if (!pending?.requestId || pending.requestId === lastHinted) return false;
  lastHinted = pending.requestId;
  // Only the refund itself, done again, settles what became of it.
  const key = nexiPendingIsRefund(pending) ? 'nexi_refund_recovery_unknown' : 'nexi_pending_at_start';
  alert('Nexi', t(key, { amount: formatFrancs(wholeCents(pending.amountCents)) }));
  return true;
}
