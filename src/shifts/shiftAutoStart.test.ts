/*
 * Runs the automatic start of shifts against a simulated shop, with the real stores for sign-in,
 * register status and shifts. It covers a locked register and a day that is closed and opened
 * elsewhere.
 */
import { expect, vi } from 'vitest';
import { closeDay, openDay } from '../../demo/day/registerDay.ts';
import { quickClock } from '../../fixtures/quickClock.ts';
import { test } from '../../fixtures/shop.ts';
import { setClock } from '../platform/clock.ts';
import { useAuthStore } from '../session/authStore.ts';
import { useRegisterStatusStore } from '../session/registerStatusStore.ts';
import { ensureShiftAfterLogin, followRegisterStatus } from './shiftAutoStart.ts';
import { useShiftStore } from './shiftStore.ts';

test('a locked register starts no shift for whoever has left it', async ({ service: { shop } }) => {
  shop.shifts = [];
  const { loginWithPin, lockRegister } = useAuthStore.getState();
  await loginWithPin('sandra', '1111');
  // The user is still known after locking, but the session no longer counts as signed in.
  await lockRegister();
  expect(await ensureShiftAfterLogin('foreground')).toBe('skipped_not_logged_in');
  await loginWithPin('aylin', '3333');
  expect(await ensureShiftAfterLogin('lock-takeover')).toBe('started');
  expect(shop.shifts).toMatchObject([{ staffId: 'aylin' }]);
});

test('another register closes the day and opens the next: whoever works here gets out of their break, and a new shift', async ({
  service: { shop },
}) => {
  shop.shifts = [];
  // Must be in place before the day closes, as the shift store is reset on the change of status.
  const unfollow = followRegisterStatus();
  await useAuthStore.getState().loginWithPin('noah', '4444');
  await ensureShiftAfterLogin('pin');
  await useShiftStore.getState().startBreak();
  const { refresh } = useRegisterStatusStore.getState();
  closeDay(shop);
  await refresh();
  expect(useShiftStore.getState()).toMatchObject({ currentShift: null, activeBreak: null });
  setClock(quickClock(20));
  openDay(shop, 20000);
  // The opening is noticed by a refresh, and the new shift follows some time later, so each
  // attempt refreshes again.
  await vi.waitFor(async () => {
    await refresh();
    expect(useShiftStore.getState().currentShift).toMatchObject({ staffId: 'noah' });
  });
  // The first shift ended with the day; exactly one new one is running.
  expect(shop.shifts.map(({ endedAt }) => !!endedAt)).toEqual([true, false]);
  setClock();
  unfollow();
});
