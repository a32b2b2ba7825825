/*
 * Runs the takeover functions through the real auth store against the shop fixture's service. Each
 * test first signs somebody in and locks the register, then checks both the answer and isLocked,
 * since null alone would not show that the register had opened.
 */
import { beforeEach, expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { useNoticeStore } from '../../platform/notices.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { unlockWithNewPin, unlockWithPassword } from './takeOver.ts';

const session = useAuthStore.getState;
// The store is one for the whole module, so a user or lock left by one test would reach the next.
beforeEach(() => useAuthStore.setState(useAuthStore.getInitialState()));

/**
 * The order matters: the lock keeps the user in the store, and the password functions need that
 * user's email.
 */
async function lockedRegisterOf(userId: string, pin: string) {
  await session().loginWithPin(userId, pin);
  await session().lockRegister();
}

test('the password unlocks, unless the account also asks for a code', async ({ service: _service }) => {
  await lockedRegisterOf('luca', '2222');
  // The password is right here, but a result with requires2FA is answered before settle sees it.
  expect(await unlockWithPassword('gipfeli')).toBe(
    'Dieses Konto nutzt Zwei-Faktor-Anmeldung — bitte mit PIN entsperren.',
  );
  await lockedRegisterOf('sandra', '1111');
  expect(await unlockWithPassword('falsch')).toBe('E-Mail oder Passwort ist falsch.');
  expect(session().isLocked).toBe(true);
  expect(await unlockWithPassword('gipfeli')).toBeNull();
  expect(session().isLocked).toBe(false);
});

test('a new PIN is saved and unlocks, also for an account that asks for a code', async ({ service: { shop } }) => {
  // The two accounts take different branches: sandra's login opens the register and the PIN is
  // saved afterwards, while luca's PIN is saved first and then used to unlock.
  for (const [userId, pin] of [
    ['sandra', '1111'],
    ['luca', '2222'],
  ] as const) {
    await lockedRegisterOf(userId, pin);
    expect(await unlockWithNewPin('7777', 'gipfeli')).toBeNull();
    expect([session().isLocked, shop.staff.find(({ id }) => id === userId)?.pin]).toEqual([false, '7777']);
  }
});

test('a PIN that could not be saved is told of after the register has opened', async ({ service: { shop } }) => {
  await lockedRegisterOf('sandra', '1111');
  // Fails the saving of the PIN and not the login, so the answer is still null and the failure
  // shows up as an alert.
  shop.failures.push({ kind: 'unreachable', path: '/pos/pin/set' });
  expect(await unlockWithNewPin('7777', 'gipfeli')).toBeNull();
  expect(session().isLocked).toBe(false);
  expect(useNoticeStore.getState().alerts.map(({ text }) => text)).toEqual([
    'PIN konnte nicht gespeichert werden — später in den Einstellungen erneut versuchen.',
  ]);
});
