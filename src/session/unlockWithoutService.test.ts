/*
 * Signs staff in and out against a demo shop whose service is reachable, unreachable or failing,
 * and checks who can unlock the register and what reaches the service later. The tests drive the
 * auth store through session(), steer the service with shop.failures, and compare the store with
 * what the shop holds. After an outage they empty shop.failures and call drainQueue(), which sends
 * what was queued meanwhile. All tests share one store, so each one has to leave it signed out and
 * reset.
 */
import { afterEach, expect } from 'vitest';
import { sampleSale } from '../../demo/sampleSale.ts';
import type { Shop } from '../../demo/shop.ts';
import { test } from '../../fixtures/shop.ts';
import { fillHooks } from '../app/wiring.ts';
import { credentials } from '../platform/credentials.ts';
import { host, useHostFunctions as playHost } from '../platform/host.ts';
import { storage } from '../platform/storage.ts';
import { api } from '../service/api.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { drainQueue } from '../service/queue/offlineSync.ts';
import { useAuthStore } from './authStore.ts';

fillHooks();
/**
 * This is the getter and not a snapshot: each session() call reads the state as it is at that
 * moment.
 */
const session = useAuthStore.getState;
const initial = useAuthStore.getInitialState();
afterEach(async () => {
  // Logging out is awaited before the reset, so that nothing it writes lands on top of the initial
  // state.
  await session().logout();
  useAuthStore.setState(initial);
});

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
  // Sandra has signed in while the service answered, so a wrong PIN of hers can be told from the
  // right one. Aylin has not, and gets the message about the connection instead of WRONG.
  expect(await session().loginWithPin('sandra', '2222')).toEqual(WRONG);
  expect(await session().loginWithPin('aylin', '3333')).toMatchObject({ error: /Ohne Verbindung kommt nur hinein/ });

  const device = host();
  // The stub swallows whatever the reset below would tell the device about the lock. The real host
  // is back before restoreSession() runs.
  playHost({ ...device, setLocked: async () => {} }); // a page ends without a word
  useAuthStore.setState(initial);
  playHost(device);
  await session().restoreSession();
  await session().fetchStaffList();
  expect([session().isLocked, session().staffList.length]).toEqual([true, 4]);
  expect(await session().loginWithPin('sandra', '1111')).toEqual(OPEN);
  // The register is open while the service still believes it locked; only drainQueue() brings the
  // two together.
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
  // The second round matters: one alone would also pass if the failed answer had thrown the kept
  // PIN away.
  for (let time = 0; time < 2; time += 1) {
    await session().lockRegister();
    // Elements are evaluated in order, so isLocked is read before the login opens the register.
    expect([session().isLocked, await session().loginWithPin('sandra', '1111')]).toEqual([true, OPEN]);
  }
});

test('a password that the service has refused unlocks nothing, and one that was mistyped does not count', async ({
  service: { shop },
}) => {
  const unlock = (password: string) => session().login('sandra@sonnegg.example', password);
  await unlock('gipfeli');
  await session().lockRegister();
  // The service answers here and turns down the typing error, yet the password kept from before
  // still unlocks in the outage.
  await unlock('gipfel');
  shop.failures = [{ kind: 'unreachable' }];
  expect(await unlock('gipfeli')).toEqual(OPEN);

  await session().lockRegister();
  // Now the service refuses the very password that was kept, so the same word no longer opens
  // anything once the line is gone again.
  shop.failures = [{ kind: 'refuse', status: 401, error: 'invalid_credentials' }];
  useOfflineQueueStore.getState().setOnline(true);
  await unlock('gipfeli');
  shop.failures = [{ kind: 'unreachable' }];
  expect(await unlock('gipfeli')).toMatchObject({ error: /Keine Internetverbindung/ });
});

/** All have signed out in the evening, and in the morning there is no line. */
async function morningWithoutLine(shop: Shop): Promise<void> {
  await session().loginWithPin('aylin', '3333');
  await session().logout();
  await session().loginWithPin('sandra', '1111');
  await session().logout();
  shop.failures = [{ kind: 'unreachable' }];
  expect(await session().loginWithPin('luca', '2222')).toMatchObject({ error: /Ohne Verbindung kommt nur hinein/ });
  // This is Sandra's PIN: a known PIN opens only for the person it belongs to.
  expect(await session().loginWithPin('aylin', '1111')).toEqual(WRONG);
  expect(await session().loginWithPin('aylin', '3333')).toEqual(OPEN);
  expect(session()).toMatchObject({ token: null, user: { id: 'aylin', permissions: expect.anything() } });
  // The sale is accepted with 202 but not yet in shop.orders, which is why the callers count the
  // orders afterwards and expect one more later.
  expect((await api.post('/pos/orders', sampleSale(shop))).status).toBe(202);
}

test('in the morning without a line staff get in and sell, and the service hears who it was', async ({
  service: { shop },
}) => {
  await morningWithoutLine(shop);
  const { length } = shop.orders;
  await session().lockRegister();
  // Memory alone knows the PIN: a page that is loaded anew asks for it.
  expect([await credentials.get('auth_token'), await storage.get('auth_user')]).toEqual([null, null]);

  shop.failures = [];
  await drainQueue();
  expect([session().isLocked, shop.orders.length]).toEqual([true, length + 1]);
  expect(session().token).toBe(await credentials.get('auth_token'));
  // Two nulls would pass the comparison above, so this asks for a token with at least one
  // character.
  expect(session().token).toMatch(/./);
});

test('whoever the service no longer lets in is locked out, and what they sold waits for the next', async ({
  service: { shop },
}) => {
  await morningWithoutLine(shop);
  const { length } = shop.orders;
  const aylin = shop.staff.find(({ id }) => id === 'aylin');
  // The PIN changes at the service while Aylin is still signed in with the old one.
  if (aylin) aylin.pin = '9999';
  shop.failures = [];
  await drainQueue();
  expect([session().isLocked, session().token, shop.orders.length]).toEqual([true, null, length]);
  expect(await session().loginWithPin('aylin', '3333')).toEqual(WRONG);

  expect(await session().loginWithPin('sandra', '1111')).toEqual(OPEN);
  // Sandra's sign-in gives the queue a session again, and the sale that waited goes out.
  await drainQueue();
  expect(shop.orders.length).toBe(length + 1);
});
