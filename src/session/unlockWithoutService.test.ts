import { beforeEach, expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { fillHooks } from '../app/wiring.ts';
import { host, useHostFunctions as playHost } from '../platform/host.ts';
import { api } from '../service/api.ts';
import { drainQueue } from '../service/queue/offlineSync.ts';
import { useAuthStore } from './authStore.ts';

fillHooks();
const session = useAuthStore.getState;
const initial = useAuthStore.getInitialState();
beforeEach(() => useAuthStore.setState(initial));

const WRONG = { success: false, error: 'PIN ungültig' };
const OPEN = { success: true };

test('in an outage whoever is signed in unlocks, also after a reload, and the service hears of it', async ({
  service: { shop },
}) => {
  await session().loginWithPin('sandra', '1111');
  await session().fetchStaffList();
  await session().lockRegister();
  expect(shop.lock.lockReason).toBe('PAUSE');
  shop.failures = [{ kind: 'unreachable' }];
  expect(await session().loginWithPin('sandra', '2222')).toEqual(WRONG);
  expect(await session().loginWithPin('aylin', '3333')).toMatchObject({ error: /Ohne Verbindung kann nur entsperren/ });

  const device = host();
  playHost({ ...device, setLocked: async () => {} }); // a page ends without a word
  useAuthStore.setState(initial);
  playHost(device);
  await session().restoreSession();
  await session().fetchStaffList();
  expect([session().isLocked, session().staffList.length]).toEqual([true, 4]);
  expect(await session().loginWithPin('sandra', '1111')).toEqual(OPEN);
  expect([session().isLocked, shop.lock.locked]).toEqual([false, true]);

  shop.failures = [];
  await drainQueue();
  expect(shop.lock.locked).toBe(false);
  expect((await api.get('/pos/register/status')).data).toMatchObject({ locked: false });
});

test.for([
  { kind: 'refuse', status: 500 },
  { kind: 'refuse', status: 521 },
  { kind: 'page', status: 403 },
  { kind: 'page', status: 404 },
] as const)('while the service shows $kind $status, the kept PIN unlocks and is kept', async (failure, { service }) => {
  await session().loginWithPin('sandra', '1111');
  service.shop.failures = [failure];
  for (let time = 0; time < 2; time += 1) {
    await session().lockRegister();
    expect([session().isLocked, await session().loginWithPin('sandra', '1111')]).toEqual([true, OPEN]);
  }
});

test('what the service has refused, or a sign-out has ended, unlocks nothing', async ({ service: { shop } }) => {
  await session().login('sandra@sonnegg.example', 'gipfeli');
  await session().lockRegister();
  await session().loginWithPin('sandra', '9999');
  shop.failures = [{ kind: 'unreachable' }];
  const unlock = () => session().login('sandra@sonnegg.example', 'gipfeli');
  expect(await unlock()).toMatchObject({ error: /Keine Internetverbindung/ });

  shop.failures = [];
  expect(await unlock()).toEqual(OPEN);
  await session().lockRegister();
  shop.failures = [{ kind: 'unreachable' }];
  expect(await unlock()).toEqual(OPEN);
  await session().logout();
  expect(await unlock()).toMatchObject({ error: /Keine Internetverbindung/ });
});
