/*
 * Checks how the register's lock status is read from answers, which answer wins over an opening
 * done here, and what survives a restart. The store is shared by all tests, so its state and the
 * clock are put back after each one. The tests of time replace the clock by a variable that they
 * move by hand, with timers that never fire.
 */
import { afterEach, expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { setClock } from '../platform/clock.ts';
import { serviceNow } from '../service/serviceClock.ts';
import { useAuthStore } from './authStore.ts';
import { parseRegisterStatus, readUnlockResponse, useRegisterStatusStore } from './registerStatusStore.ts';

const store = useRegisterStatusStore;
/**
 * Taken once for all tests: putting the state back does not make these functions stale.
 */
const actions = store.getState();
const dayClosed = { locked: true, lockReason: 'DAY_CLOSE' };

afterEach(() => {
  setClock();
  store.setState(store.getInitialState());
});

test('an answer asked for before the register was opened does not lock it again', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  let time = 1000;
  setClock({ now: () => time, random: Math.random, after: () => () => {} });
  Object.assign(shop.lock, dayClosed);
  // Not awaited on purpose: the question is under way, asked at 1000, while the opening begins and
  // ends at 1001.
  const poll = actions.refresh();
  time = 1001;
  actions.beginOpen();
  actions.finishOpen(true);
  // The shop still says DAY_CLOSE, yet the older question yields the state after the opening, not
  // the lock.
  expect(await poll).toEqual({ locked: false, lockReason: null, reopenAllowedAt: null });
  expect(store.getState()).toMatchObject({ known: true, locked: false, openInFlight: false });

  // The clock still reads 1001, but this question was asked after the opening, so its lock is
  // taken.
  expect(await actions.refresh()).toMatchObject(dayClosed);
  expect(store.getState()).toMatchObject(dayClosed);
});

test('a clock that is set back keeps nobody selling in a closed shop', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  let time = Date.now();
  setClock({ now: () => time, random: Math.random, after: () => () => {} });
  actions.finishOpen(true);
  // Two hours back: by this clock the next question seems older than the opening, and a plain
  // comparison of times would throw its answer away and leave the shop open.
  time -= 7_200_000;
  Object.assign(shop.lock, dayClosed);
  expect(await actions.refresh()).toMatchObject(dayClosed);
  // What is printed and noted goes by the service's clock.
  expect(Math.abs(serviceNow() - Date.now())).toBeLessThan(5000);
  // Set back once more, with no request in between: the clock is now four hours behind, and the
  // service's time must still be right.
  time -= 7_200_000;
  expect(Math.abs(serviceNow() - Date.now())).toBeLessThan(5000);
});

test('only a day close has a time from when the register may be opened', () => {
  // Given with an offset and kept in UTC: 06:00 at +01:00 becomes 05:00Z.
  const reopenAllowedAt = '2026-03-02T06:00:00+01:00';
  actions.applyStatus({ ...dayClosed, reopenAllowedAt });
  expect(store.getState().reopenAllowedAt).toBe('2026-03-02T05:00:00.000Z');
  // A day close that brings no time leaves the known one standing, whereas applyDayClosed below
  // clears it when given none. A PAUSE drops the time even when it brings one.
  actions.applyAuthoritative(dayClosed);
  expect(store.getState().reopenAllowedAt).toBe('2026-03-02T05:00:00.000Z');
  actions.applyDayClosed(undefined);
  expect(store.getState().reopenAllowedAt).toBeNull();
  actions.applyAuthoritative({ locked: true, lockReason: 'PAUSE', reopenAllowedAt });
  expect(store.getState().reopenAllowedAt).toBeNull();
});

test('subscribers hear of changes only', () => {
  let changes = 0;
  const stop = store.subscribe(() => changes++);
  actions.applyStatus(dayClosed);
  actions.applyStatus(dayClosed);
  actions.setOpenScreenVisible('pos-screen', true);
  actions.setOpenScreenVisible('pos-screen', true);
  stop();
  // Four calls, two changes: each repetition brings nothing new and must stay silent.
  expect(changes).toBe(2);
});

test('only true locks, and registerLocked decides where it is given', () => {
  // A given false beats locked, while null counts as not given and lets locked decide. The text
  // 'true' is not the value true, so it does not lock.
  const cases = [
    [{ registerLocked: false, locked: true }, false],
    [{ registerLocked: null, locked: true }, true],
    [{ registerLocked: 'true' }, false],
    [undefined, false],
  ] as const;
  expect(cases.map(([body]) => [body, parseRegisterStatus(body).locked])).toEqual(cases);
});

test('the answer to unlocking', () => {
  const unlocked = { locked: false, lockReason: null, requiresOpen: false };
  // An answer that says nothing about the lock is not known, so it must not be applied as
  // unlocked. A demand to open outweighs locked: false and becomes a day close, and a day close in
  // turn demands opening. A lock without a reason demands none.
  const cases = [
    [{ locked: false }, { ...unlocked, known: true }],
    [{}, { ...unlocked, known: false }],
    ['', { ...unlocked, known: false }],
    [{ requiresOpen: true }, { ...dayClosed, known: true, requiresOpen: true }],
    [
      { locked: false, requiresOpen: true },
      { ...dayClosed, known: true, requiresOpen: true },
    ],
    [{ locked: true }, { known: true, locked: true, lockReason: null, requiresOpen: false }],
    [dayClosed, { ...dayClosed, known: true, requiresOpen: true }],
  ] as const;
  expect(cases.map(([body]) => [body, readUnlockResponse(body)])).toEqual(cases);
});

test('a closed day stays closed after a sign-out and a restart, until it was opened here', async ({
  service: { shop },
}) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  Object.assign(shop.lock, dayClosed);
  await actions.refresh();
  // From here no answer can come, so what the store shows afterwards must have been remembered.
  shop.failures = [{ kind: 'unreachable' }];
  actions.reset();
  expect(store.getState()).toMatchObject({ known: true, ...dayClosed });
  const restart = async () => {
    // Emptying the state imitates a restart, so the lock can come back only through restore.
    store.setState(store.getInitialState());
    await actions.restore();
    return store.getState().locked;
  };
  expect(await restart()).toBe(true);
  // The opening must also replace what was remembered, or the next restart would lock the register
  // again.
  actions.finishOpen(true);
  expect(await restart()).toBe(false);
});
