import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { type HeldTimer, holdTimers } from '../../../fixtures/heldTimers.ts';
import { setClock } from '../../platform/clock.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { openSelling, useSellingStore } from '../sellingStore.ts';
import { lockWhenInactive } from './inactivityLock.ts';

let timers: Set<HeldTimer>;
/** The window. */
let touches: EventTarget;

beforeEach(() => {
  touches = new EventTarget();
  vi.stubGlobal('addEventListener', touches.addEventListener.bind(touches));
  vi.stubGlobal('removeEventListener', touches.removeEventListener.bind(touches));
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

test('the register locks when nobody touches it or types, but never in the middle of a sale or a new order', async () => {
  lockWhenInactive(30);
  for (const kind of ['pointerdown', 'input']) {
    const [before] = timers;
    touches.dispatchEvent(new Event(kind));
    expect([...timers].map(({ ms }) => ms)).toEqual([30_000]);
    expect([...timers]).not.toContain(before);
  }

  useSellingStore.setState({ cartDialog: 'tip' });
  expect(await pass()).toBe(false);
  useSellingStore.setState({ cartDialog: null });
  useOrdersStore.setState({ pendingOverlay: { id: 'new' } });
  expect(await pass()).toBe(false);
  useOrdersStore.setState({ pendingOverlay: null });
  expect([await pass(), timers.size]).toEqual([true, 0]);
});

test('it can be switched off, and ends with the screen', () => {
  const ends = [lockWhenInactive(0), lockWhenInactive(30)];
  for (const end of ends) end();
  touches.dispatchEvent(new Event('pointerdown'));
  expect(timers.size).toBe(0);
});
