import { afterEach, beforeEach, expect, test } from 'vitest';
import { type HeldTimer, holdTimers } from '../../../fixtures/heldTimers.ts';
import { setClock } from '../../platform/clock.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { openSelling, useSellingStore } from '../sellingStore.ts';
import { createInactivityLock } from './inactivityLock.ts';

let timers: Set<HeldTimer>;

beforeEach(() => {
  timers = holdTimers();
  openSelling();
  useAuthStore.setState({ user: { id: 'sandra' }, isLoggedIn: true, isLocked: false });
});
afterEach(() => setClock());

/** The time is up; the answer says whether the register locked. */
async function pass(): Promise<boolean> {
  const [timer] = timers;
  timer?.run();
  await null;
  return useAuthStore.getState().isLocked;
}

test('the register locks when nobody touches it, but never in the middle of a sale or a new order', async () => {
  const lock = createInactivityLock(30);
  lock.touch();
  expect([...timers].map(({ ms }) => ms)).toEqual([30_000]);

  useSellingStore.setState({ cartDialog: 'tip' });
  expect(await pass()).toBe(false);
  useSellingStore.setState({ cartDialog: null });
  useOrdersStore.setState({ pendingOverlay: { id: 'new' } });
  expect(await pass()).toBe(false);
  useOrdersStore.setState({ pendingOverlay: null });
  expect([await pass(), timers.size]).toEqual([true, 0]);
});

test('it can be switched off, and ends with the screen', () => {
  createInactivityLock(0).touch();
  createInactivityLock(30).end();
  expect(timers.size).toBe(0);
});
