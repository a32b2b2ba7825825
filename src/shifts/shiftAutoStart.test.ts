import { expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { useAuthStore } from '../session/authStore.ts';
import { ensureShiftAfterLogin } from './shiftAutoStart.ts';

test('a locked register starts no shift for whoever has left it', async ({ service: { shop } }) => {
  shop.shifts = [];
  const { loginWithPin, lockRegister } = useAuthStore.getState();
  await loginWithPin('sandra', '1111');
  await lockRegister();
  expect(await ensureShiftAfterLogin('foreground')).toBe('skipped_not_logged_in');
  await loginWithPin('aylin', '3333');
  expect(await ensureShiftAfterLogin('lock-takeover')).toBe('started');
  expect(shop.shifts).toMatchObject([{ staffId: 'aylin' }]);
});
