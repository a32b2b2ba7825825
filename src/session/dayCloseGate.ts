import { type Translate, useLanguageStore } from '../i18n/languageStore.ts';
import { showAlert } from '../platform/notices.ts';
import { fieldsOf } from '../platform/outsideData.ts';
import { ApiFailure, errorCodeOf, statusOf } from '../service/apiFailure.ts';
import { serviceNow } from '../service/serviceClock.ts';
import {
  isDayCloseLock,
  normalizeReopenAllowedAt,
  type RegisterLock,
  useRegisterStatusStore,
} from './registerStatusStore.ts';
import { formatReopenAllowedAt, reopenAllowedAtPending } from './reopenMessage.ts';

/*
 * After the day close the service refuses whatever would add to that day. Some actions ask before they begin, since a
 * refusal would come too late for them; the others explain the refusal.
 */

export const DAY_CLOSE = 'DAY_CLOSE';

/** What a closed day keeps staff from. */
export type DayCloseAction = 'park' | 'voucher' | 'table' | 'refund';

const answerOf = (error: unknown) => fieldsOf(error instanceof ApiFailure ? error.response?.data : undefined);

export const isRegisterLockedError = (error: unknown): boolean =>
  statusOf(error) === 423 && errorCodeOf(error) === 'register_locked';

export const isDayCloseLockError = (error: unknown): boolean =>
  isRegisterLockedError(error) && answerOf(error).lockReason === DAY_CLOSE;

/** From when the register may be opened again, where the service refused to open it before; null for any other failure. */
export const readDayClosedOpenError = (error: unknown): { reopenAllowedAt: string | null } | null =>
  statusOf(error) === 409 && errorCodeOf(error) === 'day_closed'
    ? { reopenAllowedAt: normalizeReopenAllowedAt(answerOf(error).reopenAllowedAt) }
    : null;

export function dayCloseBlockedMessage(
  t: Translate,
  action: DayCloseAction,
  reopenAllowedAt: unknown,
  language: string,
  currentTime = serviceNow(),
): string {
  const time = formatReopenAllowedAt(reopenAllowedAtPending(reopenAllowedAt, currentTime), language);
  const goesOn = time ? t('day_closed_reopen_at', { time }) : t('day_closed_open_first');
  return `${t(`day_closed_${action}_blocked`)}\n\n${goesOn}`;
}

export type DayCloseGate =
  | { allowed: true; source: 'fresh' | 'unknown' }
  | { allowed: false; source: 'fresh' | 'known'; reopenAllowedAt: string | null };

interface StatusSources {
  fetchStatus: () => Promise<RegisterLock>;
  /** What the register held before. */
  getKnown: () => RegisterLock & { known: boolean };
}

/** Blocks only on knowledge: while nobody can say how the register stands, the service's own refusal is left. */
export async function checkDayCloseGate({ fetchStatus, getKnown }: StatusSources): Promise<DayCloseGate> {
  const blocked = (source: 'fresh' | 'known', lock: RegisterLock): DayCloseGate => ({
    allowed: false,
    source,
    reopenAllowedAt: normalizeReopenAllowedAt(lock.reopenAllowedAt),
  });
  try {
    const fresh = await fetchStatus();
    return isDayCloseLock(fresh) ? blocked('fresh', fresh) : { allowed: true, source: 'fresh' };
  } catch {
    const held = getKnown();
    return held.known && isDayCloseLock(held) ? blocked('known', held) : { allowed: true, source: 'unknown' };
  }
}

function tellBlocked(action: DayCloseAction, reopenAllowedAt: string | null): void {
  const { t, language } = useLanguageStore.getState();
  showAlert(t('day_closed_title'), dayCloseBlockedMessage(t, action, reopenAllowedAt, language));
}

const GUARD_TIMEOUT_MS = 5000;
const REFUSAL_TIMEOUT_MS = 3000;

/** Asked before an action that must not begin on a closed day; false, and said, when the day is closed. */
export async function guardDayCloseBeforeAction(action: DayCloseAction): Promise<boolean> {
  const status = useRegisterStatusStore.getState;
  const gate = await checkDayCloseGate({ fetchStatus: () => status().check(GUARD_TIMEOUT_MS), getKnown: status });
  if (!gate.allowed) tellBlocked(action, gate.reopenAllowedAt);
  return gate.allowed;
}

/** True, and explained, when a write was refused because the day is closed. */
export async function handleDayCloseLockError(error: unknown, action: DayCloseAction): Promise<boolean> {
  if (!isDayCloseLockError(error)) return false;
  const { refresh } = useRegisterStatusStore.getState();
  const { reopenAllowedAt } = await refresh(REFUSAL_TIMEOUT_MS).catch(useRegisterStatusStore.getState);
  tellBlocked(action, reopenAllowedAt);
  return true;
}
