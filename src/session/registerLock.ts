import { type ApiOptions, api } from '../service/api.ts';
import { isNetworkFailure } from '../service/apiFailure.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { useAuthStore } from './authStore.ts';
import {
  isDayCloseLock,
  parseRegisterStatus,
  readUnlockResponse,
  useRegisterStatusStore,
} from './registerStatusStore.ts';

const STATUS_TIMEOUT_MS = 3000;
/** Nobody can take the register over before it is locked. */
const LOCK_TIMEOUT_MS = 3000;
/** A guest waits for what comes after it. */
const UNLOCK_TIMEOUT_MS = 2000;

/** The register was unlocked here, and the service has not heard of it. */
let missedUnlock = false;

/** Fails without an answer. */
async function requestUnlock(options: ApiOptions): Promise<void> {
  missedUnlock = true;
  try {
    const { data } = await api.post('/pos/register/unlock', undefined, options);
    const { known, locked, lockReason } = readUnlockResponse(data);
    await useOfflineQueueStore.getState().load();
    if (known) useRegisterStatusStore.getState().applyAuthoritative({ locked, lockReason });
  } catch (error) {
    if (isNetworkFailure(error)) throw error;
    // The status stays as it was; the selling screen asks for it again.
  }
  missedUnlock = false;
}

/** After a sign-in: the service unlocks the register, or says that it must first be opened. Never fails. */
export const unlockOnService = (): Promise<void> => requestUnlock({ onlyChecks: true }).catch(() => {});

/**
 * The service locks the whole shop with any register that locks. For whoever works at this one it is unlocked again. Answers
 * whether it is; never fails.
 */
export async function unlockForStaff(): Promise<boolean> {
  const { isLoggedIn, isLocked, isLocking } = useAuthStore.getState();
  const status = useRegisterStatusStore.getState;
  if (!isLoggedIn || isLocked || isLocking || isDayCloseLock(status())) return false;
  const isAnswered = await requestUnlock({ onlyChecks: true, timeout: UNLOCK_TIMEOUT_MS }).then(
    () => true,
    () => false,
  );
  return isAnswered && !status().locked;
}

/**
 * Before anything is sent that was done without the service: a register that it takes for locked would sell nothing. Fails
 * while the service gives no answer.
 */
export const tellMissedUnlock = async (): Promise<void> => {
  if (missedUnlock) await requestUnlock({});
};

/** When the register locks: the service locks it too, unless the day close has done so already. Never fails. */
export async function lockOnService(): Promise<void> {
  const { check, applyAuthoritative } = useRegisterStatusStore.getState();
  await check(STATUS_TIMEOUT_MS).catch(() => {});
  const status = useRegisterStatusStore.getState();
  if (status.known && isDayCloseLock(status)) return;
  try {
    const { data } = await api.post('/pos/register/lock', undefined, { onlyChecks: true, timeout: LOCK_TIMEOUT_MS });
    const { locked, lockReason } = parseRegisterStatus(data);
    if (lockReason) applyAuthoritative({ locked, lockReason });
    else await check(STATUS_TIMEOUT_MS);
  } catch {
    // The register locks all the same.
  }
}
