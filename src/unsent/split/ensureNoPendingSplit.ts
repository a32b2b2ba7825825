import { useLanguageStore } from '../../i18n/languageStore.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { amountOf } from '../../money.ts';
import { api } from '../../service/api.ts';
import { flushNotices, flushPendingSplitSettles } from './flushSettles.ts';
import {
  currentSplitLocationId,
  hasPendingSplitSettle,
  readRefusedSplitSettles,
  type RefusedSplitSettle,
} from './pendingSettles.ts';
import { refusalNotice, type SplitNotice, showSplitNotices, warningNotice } from './splitNotices.ts';

/** Nobody waits longer for what other registers were refused. */
const REFUSED_TIMEOUT_MS = 2500;

const notice = (titleKey: string, textKey: string): SplitNotice => {
  const { t } = useLanguageStore.getState();
  return { title: t(titleKey), text: t(textKey) };
};
const blocked = () => notice('split_not_reduced_title', 'split_pending_block');

const newestRefusal = async (orderId: string): Promise<RefusedSplitSettle | undefined> =>
  (await readRefusedSplitSettles().catch(() => [])).findLast((refusal) => refusal.orderId === orderId);

/** Whether the service could not take a paid part off the ticket, at whatever register. */
export async function checkSplitRefusedOnServer(
  orderId: string,
  keepsRefusals: () => boolean,
): Promise<'free' | 'warned' | 'unknown'> {
  if (!orderId || !keepsRefusals()) return 'free';
  try {
    const path = `/pos/orders/${encodeURIComponent(orderId)}/split-refused`;
    const { data } = await api.get(path, { timeout: REFUSED_TIMEOUT_MS });
    if (amountOf(fieldsOf(data).open) <= 0) return 'free';
  } catch {
    return 'unknown';
  }
  showSplitNotices([{ ...warningNotice('split_refused_elsewhere'), refusalOf: orderId }], keepsRefusals);
  return 'warned';
}

/** Takes off what waits for the ticket; what there is to say of it, or nothing when no part of it was paid. */
async function settleFirst(orderId: string): Promise<SplitNotice[]> {
  const flushed = await flushPendingSplitSettles();
  const isOfTicket = (settle: { orderId: string }) => settle.orderId === orderId;
  const others = flushNotices(flushed, orderId);
  const refusal = flushed.refused.findLast(({ entry }) => isOfTicket(entry));
  if (refusal) return [refusalNotice({ ...refusal.entry, reason: refusal.reason }), ...others];
  const left = flushed.left.filter(isOfTicket);
  if (left.length) {
    const here = currentSplitLocationId();
    const isElsewhere = left.every(({ locationId }) => locationId && locationId !== here);
    return [isElsewhere ? notice('split_not_reduced_title', 'split_pending_other_location') : blocked(), ...others];
  }
  if (flushed.done.some(isOfTicket)) return [notice('split_pending_done_title', 'split_pending_done'), ...others];
  return others;
}

/**
 * Whether no paid part still has to come off the ticket, so that its lines may be charged; a no is said. The ticket as
 * the caller has it may be old then, and has to be opened again.
 */
export async function ensureNoPendingSplit(orderId: string, keepsRefusals: () => boolean): Promise<boolean> {
  try {
    if (await hasPendingSplitSettle(orderId)) {
      const notices = await settleFirst(orderId);
      showSplitNotices(notices, keepsRefusals);
      if (notices.length) return false;
    }
  } catch {
    showSplitNotices([blocked()], keepsRefusals);
    return false;
  }
  const refusal = await newestRefusal(orderId);
  if (refusal) {
    showSplitNotices([refusalNotice(refusal)], keepsRefusals);
    return false;
  }
  return (await checkSplitRefusedOnServer(orderId, keepsRefusals)) !== 'warned';
}
