import { beforeEach, expect } from 'vitest';
import { closeDay, openDay } from '../../demo/day/registerDay.ts';
import type { Failure } from '../../demo/requests/failures.ts';
import { sampleSale } from '../../demo/sampleSale.ts';
import type { Shop } from '../../demo/shop.ts';
import { test } from '../../fixtures/shop.ts';
import { fillHooks } from '../app/wiring.ts';
import { useNoticeStore } from '../platform/notices.ts';
import { api } from '../service/api.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { drainQueue } from '../service/queue/offlineSync.ts';
import { useAuthStore } from '../session/authStore.ts';
import { useRegisterStatusStore } from '../session/registerStatusStore.ts';
import { openRegisterWithOpeningCash } from './openRegister.ts';

fillHooks();
const status = useRegisterStatusStore.getState;
const waiting = () => useOfflineQueueStore.getState().queue.map(({ url }) => url);

beforeEach(() => {
  useOfflineQueueStore.setState({ queue: [], failed: [] });
  useNoticeStore.setState({ alerts: [] });
});

/** The day was closed, and in the morning the line is down, or something else is wrong. */
async function morning({ shop }: { shop: Shop }, failure: Failure = { kind: 'unreachable' }): Promise<void> {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  closeDay(shop);
  await status().refresh();
  shop.failures = [failure];
}

test.for<Failure>([{ kind: 'unreachable' }, { kind: 'refuse', status: 500 }, { kind: 'page', status: 404 }])(
  'a morning on which the service is $kind: the day begins, and its sales arrive behind the opening',
  async (failure, { service }) => {
    const { shop } = service;
    await morning(service, failure);
    await openRegisterWithOpeningCash(20000);
    await api.post('/pos/orders', sampleSale(shop));
    expect([status().locked, waiting()]).toEqual([false, ['/pos/register/open', '/pos/orders']]);

    // The line is back, but not for the opening: the register stays open, and nothing overtakes it.
    shop.failures = [{ kind: 'refuse', status: 500, path: '/pos/register/open', times: 1 }];
    await drainQueue();
    await status().refresh();
    await api.post('/pos/orders', sampleSale(shop));
    expect([status().locked, shop.lock.locked, waiting()]).toEqual([
      false,
      true,
      ['/pos/register/open', '/pos/orders', '/pos/orders'],
    ]);
    const { length } = shop.orders;
    await drainQueue();
    expect([shop.lock.locked, shop.orders.length, waiting()]).toEqual([false, length + 2, []]);
    expect(useNoticeStore.getState().alerts).toEqual([]);
  },
);

test('another register that opened meanwhile counts, and staff read both amounts', async ({ service }) => {
  const { shop } = service;
  await morning(service);
  await openRegisterWithOpeningCash(20000);
  openDay(shop, 15000);
  shop.failures = [];
  await drainQueue();
  expect(waiting()).toEqual([]);
  await expect.poll(() => useNoticeStore.getState().alerts[0]?.text).toMatch(/CHF 200.00.*CHF 150.00/);
});

test('nobody opens before the time that the service has named', async ({ service }) => {
  service.shop.closeRules.opensNextMorning = true;
  await morning(service);
  await expect(openRegisterWithOpeningCash(20000)).rejects.toMatchObject({ code: 'ERR_NETWORK' });
  expect([status().locked, status().openInFlight, waiting()]).toEqual([true, false, []]);
});

test('a register that was opened before the service reported a fault is open, and nobody reads of another device', async ({
  service,
}) => {
  const { shop } = service;
  await morning(service);
  shop.failures = [{ kind: 'fault', path: '/register/open', times: 1 }];
  await openRegisterWithOpeningCash(20000);
  await drainQueue();
  expect([status().locked, shop.lock.locked, useNoticeStore.getState().alerts]).toEqual([false, false, []]);
});

test('while the service is still at work on the opening, nobody reads of another device', async ({ service }) => {
  const { shop } = service;
  await morning(service);
  await openRegisterWithOpeningCash(20000);
  shop.habits.knownKey = 'refuses';
  const [opening] = useOfflineQueueStore.getState().queue;
  shop.answers.set(opening?.id ?? '', { path: 'POST /pos/register/open', answer: new Promise(() => {}) });
  shop.failures = [];
  await drainQueue();
  expect([status().locked, waiting()]).toEqual([false, ['/pos/register/open']]);
  shop.answers.clear();
  await drainQueue();
  expect([shop.lock.locked, waiting(), useNoticeStore.getState().alerts]).toEqual([false, [], []]);
});
