import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { type LoginResult, useAuthStore } from '../../session/authStore.ts';
import { ensureShiftAfterLogin } from '../../shifts/shiftAutoStart.ts';

/** Each way to take a locked register over answers with what went wrong, or with null once it is unlocked. */
type Outcome = Promise<string | null>;

const text = (key: string): string => useLanguageStore.getState().t(key);

const needsCode = (result: LoginResult): boolean => 'requires2FA' in result;

function settle(result: LoginResult, otherwise: string): string | null {
  if (!result.success) return ('error' in result && result.error) || text(otherwise);
  void ensureShiftAfterLogin('lock-takeover');
  return null;
}

export const unlockWithPin = async (userId: string, pin: string): Outcome =>
  settle(await useAuthStore.getState().loginWithPin(userId, pin), 'pin_invalid');

/** For whoever is signed in. */
export async function unlockWithPassword(password: string): Outcome {
  const { user, login } = useAuthStore.getState();
  if (!user?.email) return text('error');
  const result = await login(user.email, password);
  return needsCode(result) ? text('unlock_2fa_use_pin') : settle(result, 'error');
}

/** Unlocks with the password, and gives whoever is signed in the PIN that they chose; in two steps, while it is wanted. */
export async function unlockWithNewPin(pin: string, password: string, isWanted = () => true): Outcome {
  const { user, login, setupPin } = useAuthStore.getState();
  if (!user?.email) return text('error');
  const result = await login(user.email, password);
  if (needsCode(result)) {
    // The password was right; the session still held may set the PIN, which then unlocks.
    const saved = await setupPin(pin);
    if (!isWanted()) return null;
    return saved.success ? unlockWithPin(user.id, pin) : saved.error || text('lock_pin_save_failed');
  }
  const failure = settle(result, 'error');
  if (failure) return failure;
  // The register is open by now, and nobody sees the lock's own messages.
  if (!(await setupPin(pin)).success) showAlert(text('error'), text('lock_pin_save_failed'));
  return null;
}
