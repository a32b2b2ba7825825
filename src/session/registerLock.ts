import { api } from '../service/api.ts';
import {
  isDayCloseLock,
  parseRegisterStatus,
  readUnlockResponse,
  useRegisterStatusStore,
} from './registerStatusStore.ts';

const STATUS_TIMEOUT_MS = 3000;

/** After a sign-in: the service unlocks the register, or says that it must first be opened. Never fails. */
export async function unlockOnService(): Promise<void> {
  try {
    const { data } = await api.post('/pos/register/unlock', undefined, { onlyChecks: true });
    const { known, locked, lockReason } = readUnlockResponse(data);
    if (known) useRegisterStatusStore.getState().applyAuthoritative({ locked, lockReason });
  } catch {
    // The status stays as it was; the selling screen asks for it again.
  }
}

/** When the register locks: the service locks it too, unless the day close has done so already. Never fails. */
export async function lockOnService(): Promise<void> {
  const { check, applyAuthoritative } = useRegisterStatusStore.getState();
  await check(STATUS_TIMEOUT_MS).catch(() => {});
  const status = useRegisterStatusStore.getState();
  if (status.known && isDayCloseLock(status)) return;
  try {
    const { data } = await api.post('/pos/register/lock', undefined, { onlyChecks: true });
    const { locked, lockReason } = parseRegisterStatus(data);
    if (lockReason) applyAuthoritative({ locked, lockReason });
    else await check(STATUS_TIMEOUT_MS);
  } catch {
    // The register locks all the same.
  }
}
