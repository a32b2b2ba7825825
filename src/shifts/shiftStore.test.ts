import { beforeEach, expect } from 'vitest';
import type { Shop } from '../../demo/shop.ts';
import { test } from '../../fixtures/shop.ts';
import { watchShownShift } from '../app/sidebar/shownShift.ts';
import { useAuthStore } from '../session/authStore.ts';
import { useRegisterStatusStore } from '../session/registerStatusStore.ts';
import { NO_REPORT, useShiftStore } from './shiftStore.ts';
import { startShiftOnce } from './startShift.ts';

const shift = useShiftStore.getState;

beforeEach(() => {
  shift().reset();
  useRegisterStatusStore.setState(useRegisterStatusStore.getInitialState());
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

test('the shift of somebody whose name is none can be shown', async ({ service: { shop } }) => {
  await signIn(shop);
  for (const person of shop.staff) if (person.id === 'sandra') person.name = { de: 'Sandra' } as never;
  expect(await shift().ensureStarted()).toMatchObject({ staffId: 'sandra', staffName: null });
  const shown = await new Promise((resolve) => {
    const stop = watchShownShift((now) => now && !('staffId' in now) && resolve([now, stop()]));
  });
  expect(shown).toEqual([{ startedAt: expect.stringMatching(/T/), staffName: null }, undefined]);
});

test('a shift that began before the service reported a fault is the one that runs', async ({ service: { shop } }) => {
  await signIn(shop);
  shop.failures = [{ kind: 'fault', path: '/shifts/start', times: 1 }];
  expect(await shift().ensureStarted()).toMatchObject({ id: shop.shifts[0]?.id });
  expect(shift().currentShift?.staffId).toBe('sandra');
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

test('a short break and the sign-in start one shift between them', async ({ service: { shop } }) => {
  await signIn(shop);
  const [shown, found] = await Promise.all([shift().ensureStarted(), startShiftOnce(), startShiftOnce()]);
  expect(shown?.id).toBe(found.shift?.id);
  shift().reset();
  // Somebody else's register was faster.
  shop.failures = [{ kind: 'refuse', path: '/shifts/current', times: 1 }];
  expect(await shift().ensureStarted()).toMatchObject({ id: shown?.id });
  expect(shop.shifts).toHaveLength(1);
});

test('a break whose answer got lost has begun or ended all the same', async ({ service: { shop } }) => {
  await signIn(shop);
  await shift().ensureStarted();
  shop.failures = [{ kind: 'lost', path: '/break/', times: 1 }];
  expect(await shift().startBreak()).toBeTruthy();
  expect(shift().activeBreak).not.toBeNull();
  shop.failures = [{ kind: 'lost', path: '/break/', times: 1 }];
  expect(await shift().endBreak()).toBeTruthy();
  expect(shift().activeBreak).toBeNull();
  shop.failures = [{ kind: 'unreachable', path: '/break/', times: 1 }];
  expect(await shift().startBreak()).toBeNull();
});

test('the break of one person does not cover the screen of the next', async ({ service: { shop } }) => {
  await signIn(shop);
  await shift().ensureStarted();
  const late = shift().startBreak();
  useAuthStore.setState({ user: { id: 'luca' } });
  await late;
  expect(shift().activeBreak).toBeNull();
});

test('a shift ends once, with its report, whatever becomes of the answer', async ({ service: { shop } }) => {
  await signIn(shop);
  const started = await shift().ensureStarted();
  shop.failures = [{ kind: 'refuse', path: '/end-and-print', times: 1 }];
  expect(await shift().endShiftAndPrint(20000)).toBeNull();
  expect(shift().currentShift).toEqual(started);

  shop.failures = [
    { kind: 'lost', path: '/end-and-print', times: 1 },
    { kind: 'unreachable', path: '/shifts/current', times: 1 },
  ];
  expect(await shift().endShiftAndPrint(20000, 'Trinkgeld separat')).toBeNull();
  const ended = { shift: { id: started?.id, closingNote: 'Trinkgeld separat' }, cash: { closingCashCents: 20000 } };
  expect(await shift().endShiftAndPrint(1)).toMatchObject(ended);
  expect(shift().currentShift).toBeNull();

  await shift().ensureStarted();
  shop.failures = [
    { kind: 'lost', path: '/end-and-print', times: 1 },
    { kind: 'refuse', path: '/x-report', times: 1 },
  ];
  expect(await shift().endShiftAndPrint(0)).toBe(NO_REPORT);

  const third = await shift().ensureStarted();
  shop.failures = [{ kind: 'fault', path: '/end-and-print', times: 1 }];
  expect(await shift().endShiftAndPrint(0)).toMatchObject({ shift: { id: third?.id } });

  // Somebody goes on selling before the register knows that this one has ended.
  await shift().ensureStarted();
  shop.failures = [
    { kind: 'fault', path: '/end-and-print', times: 1 },
    { kind: 'unreachable', path: '/shifts/current', times: 1 },
  ];
  expect(await shift().endShiftAndPrint(0)).toBeNull();
  const next = await shift().ensureStarted();
  expect(await shift().endShiftAndPrint(0)).toMatchObject({ shift: { id: next?.id } });
  expect(shop.shifts.map(({ endedAt }) => !!endedAt)).toEqual([true, true, true, true, true]);
});
