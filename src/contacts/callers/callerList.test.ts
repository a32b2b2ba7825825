import { expect, vi } from 'vitest';
import { fail } from '../../../demo/requests/failures.ts';
import { signIn, startPayments } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { api } from '../../service/api.ts';
import { noteServiceTime } from '../../service/serviceClock.ts';
import { callTime, createCallerList } from './callerList.ts';

test('the last calls stand in the list, newest first, and stay when news cannot be had', async ({ service }) => {
  const { shop } = service;
  startPayments();
  await signIn(shop);
  const list = createCallerList();
  fail(shop, { kind: 'refuse', path: '/caller/events', times: 1 });
  await list.load();
  expect(list.calls.getState()).toEqual({ items: null, failed: true });

  for (const phone of ['079 555 21 14', '052 555 70 31'])
    await api.get('/pos/caller/resolve', { params: { phone, log: 1 } });
  shop.callerEvents.push({ id: 'without', phone: '', createdAt: '' });
  await list.load();
  const names = () => list.calls.getState().items?.map(({ firstName, phone }) => firstName || phone);
  expect(names()).toEqual(['052 555 70 31', 'Nina']);
  fail(shop, { kind: 'refuse', path: '/caller/events', times: 1 });
  await list.refresh();
  expect([names()?.length, list.store.getState()]).toEqual([2, { refreshing: false, isMissing: false }]);
  fail(shop, { kind: 'refuse', status: 404 });
  await list.refresh();
  expect(list.store.getState().isMissing).toBe(true);
});

test('a call of today has a time, an older one its day too', () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 1, 20, 0) });
  noteServiceTime(new Date().toUTCString());
  const times = [new Date(2027, 0, 1, 8, 5), new Date(2026, 11, 31, 19, 26)].map((time) =>
    callTime(time.toISOString()),
  );
  vi.useRealTimers();
  expect([...times, callTime('soon')]).toEqual(['08:05', '31.12. 19:26', '']);
});
