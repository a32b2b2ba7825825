/*
 * Checks how a lock on the service and the work at this register affect each other. The first test
 * goes from a lock that gives way to a signed-in person, to the register's own lock, to a day
 * close, both of which hold. The second makes the lock request go unanswered and measures the
 * wait.
 */
import { expect } from 'vitest';
import { closeDay } from '../../demo/day/registerDay.ts';
import { sampleSale } from '../../demo/sampleSale.ts';
import { quickClock } from '../../fixtures/quickClock.ts';
import { test } from '../../fixtures/shop.ts';
import { fillHooks } from '../app/wiring.ts';
import { now, setClock } from '../platform/clock.ts';
import { api } from '../service/api.ts';
import { useAuthStore } from './authStore.ts';

fillHooks();

test('whoever works at this register sells and opens tables also while another one is locked', async ({
  service: { shop },
}) => {
  const { loginWithPin, lockRegister } = useAuthStore.getState();
  await loginWithPin('sandra', '1111');
  const refused = { response: { status: 423 } };
  const open = () => api.post('/pos/tables/3/open');
  for (const work of [() => api.post('/pos/orders', sampleSale(shop)), open]) {
    // Set again in each round, because the work of the round before has lifted it.
    Object.assign(shop.lock, { locked: true, lockReason: 'PAUSE' });
    expect([(await work()).status, shop.lock.locked]).toEqual([200, false]);
  }

  // From here the person has left: the same request that went through above is now refused with
  // 423, and the lock stays.
  await lockRegister();
  await expect(open()).rejects.toMatchObject(refused);
  expect(shop.lock.lockReason).toBe('PAUSE');
  await loginWithPin('sandra', '1111');
  // Being signed in is not enough against a day close, so the refusal reaches the caller and the
  // reason stays DAY_CLOSE.
  closeDay(shop);
  await expect(open()).rejects.toMatchObject(refused);
  expect(shop.lock.lockReason).toBe('DAY_CLOSE');
});

test('the next person waits only a moment for a lock that the service does not answer', async ({
  service: { shop },
}) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  shop.failures = [{ kind: 'silent', path: 'POST /pos/register/lock' }];
  setClock(quickClock(10));
  try {
    const begun = now();
    await useAuthStore.getState().lockRegister();
    // Measured on the replaced clock. The status check and the lock request are given 3000 ms
    // each, 6000 together, which leaves room below the limit.
    expect(now() - begun).toBeLessThan(10_000);
  } finally {
    setClock();
  }
  // The register is locked here even though the service never confirmed it.
  expect(useAuthStore.getState().isLocked).toBe(true);
});
