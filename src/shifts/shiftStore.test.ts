import { beforeEach, expect } from 'vitest';
import type { Shop } from '../../demo/shop.ts';
import { test } from '../../fixtures/shop.ts';
import { useAuthStore } from '../session/authStore.ts';
import { useRegisterStatusStore } from '../session/registerStatusStore.ts';
import { useShiftStore } from './shiftStore.ts';

const shift = useShiftStore.getState;

beforeEach(() => {
  shift().reset();
  useRegisterStatusStore.getState().reset();
});

const signIn = (shop: Shop) => {
  shop.shifts = [];
  return useAuthStore.getState().loginWithPin('sandra', '1111');
};

test('a break needs a shift, lasts through a restart, and ends on every screen', async ({ service: { shop } }) => {
  await signIn(shop);
  expect(await shift().startBreak()).toBeNull();
  expect(await shift().ensureStarted()).toMatchObject({ staffName: 'Sandra Keller' });
  await shift().startBreak();
  expect(shift().activeBreak).toMatchObject({ reason: null });

  shift().reset();
  await shift().ensureStarted();
  expect(shift().activeBreak?.startedAt).toBe(shop.shifts[0]?.breaks[0]?.startedAt);
  expect(shop.shifts).toHaveLength(1);
  expect(await shift().endBreak()).toBeTruthy();
  await shift().loadCurrent();
  expect(shift()).toMatchObject({ activeBreak: null, currentShift: { staffId: 'sandra' } });
});

test('an answer from before the break does not end it', async ({ service: { shop } }) => {
  await signIn(shop);
  await shift().ensureStarted();
  shop.failures = [{ kind: 'refuse', path: '/x-report' }];
  const late = shift().loadCurrent();
  await shift().startBreak();
  await late;
  expect(shift().activeBreak).not.toBeNull();
});

test('no shift starts before the register is opened after a day close', async ({ service: { shop } }) => {
  await signIn(shop);
  useRegisterStatusStore.getState().applyDayClosed(null);
  expect(await shift().ensureStarted()).toBeNull();
  expect(shop.shifts).toEqual([]);
});
