import { useLanguageStore } from '../../i18n/languageStore.ts';
import { amountOf } from '../../money.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { type FlushedSettles, flushNotices, flushPendingSplitSettles } from './flushSettles.ts';
import {
  currentSplitLocationId,
  hasPendingSplitSettle,
  type PendingSplitSettle,
  type RefusedSplitSettle,
  readRefusedSplitSettles,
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
    const { data } = await api.get(path, { timeout: REFUSED_TIMEOUT_MS, onlyChecks: true });
    if (amountOf(fieldsOf(data).open) <= 0) return 'free';
  } catch {
    return 'unknown';
  }
  showSplitNotices([{ ...warningNotice('split_refused_elsewhere'), refusalOf: orderId }], keepsRefusals);
  return 'warned';
}

/** What a run that took off all it could means to the ticket; nothing when no part of it was paid after all. */
function noticeOf(orderId: string, { done, left, refused }: FlushedSettles): SplitNotice | undefined {
  const isOfTicket = (settle: PendingSplitSettle) => settle.orderId === orderId;
  const refusal = refused.findLast(({ entry }) => isOfTicket(entry));
  if (refusal) return refusalNotice({ ...refusal.entry, reason: refusal.reason });
  const waiting = left.filter(isOfTicket);
  const here = currentSplitLocationId();
  if (!waiting.length)
    return done.some(isOfTicket) ? notice('split_pending_done_title', 'split_pending_done') : undefined;
  return waiting.every(({ locationId }) => locationId && locationId !== here)
    ? notice('split_not_reduced_title', 'split_pending_other_location')
    : blocked();
}

/**
 * Whether all parts that were paid here were off the ticket before; a no is said. The ticket as the caller has it may be
 * old then, and has to be opened again.
 */
export async function werePaidPartsOff(orderId: string, keepsRefusals: () => boolean): Promise<boolean> {
  try {
    if (!(await hasPendingSplitSettle(orderId))) return true;
    const flushed = await flushPendingSplitSettles();
    const own = noticeOf(orderId, flushed);
    showSplitNotices([...(own ? [own] : []), ...flushNotices(flushed, orderId)], keepsRefusals);
    return !own;
  } catch {
    showSplitNotices([blocked()], keepsRefusals);
    return false;
  }
}

/** Whether no paid part still has to come off the ticket, at whatever register, so that its lines may be charged; a no is said. */
export async function ensureNoPendingSplit(orderId: string, keepsRefusals: () => boolean): Promise<boolean> {
  if (!(await werePaidPartsOff(orderId, keepsRefusals))) return false;
  const refusal = await newestRefusal(orderId);
  if (refusal) {
    showSplitNotices([refusalNotice(refusal)], keepsRefusals);
    return false;
  }
  return (await checkSplitRefusedOnServer(orderId, keepsRefusals)) !== 'warned';
}
