import { afterEach, expect, vi } from 'vitest';
import { quickClock } from '../../fixtures/quickClock.ts';
import { test } from '../../fixtures/shop.ts';
import { fillHooks } from '../app/wiring.ts';
import { setClock } from '../platform/clock.ts';
import { credentials } from '../platform/credentials.ts';
import { host, useHostFunctions as playHost } from '../platform/host.ts';
import { soundModule } from '../platform/modules/sound.ts';
import { showAlert, shownAlert, useNoticeStore } from '../platform/notices.ts';
import { storage } from '../platform/storage.ts';
import { api } from '../service/api.ts';
import { getSocket } from '../service/realtime.ts';
import { useFeaturesStore } from '../shop/featuresStore.ts';
import { useAuthStore } from './authStore.ts';
import { useRegisterStatusStore } from './registerStatusStore.ts';
import { canSeeRevenue, type SignedInUser } from './signedInUser.ts';

fillHooks();
const session = useAuthStore.getState;
const initial = useAuthStore.getInitialState();

const stored = async () => ({
  token: await credentials.get('auth_token'),
  user: JSON.parse((await storage.get('auth_user')) ?? 'null'),
  locationId: await storage.get('pos_locationId'),
});

afterEach(async () => {
  if (session().isLoggedIn) await session().logout();
  useAuthStore.setState(initial);
});

test('an account with a second factor signs in with its code', async ({ service: { shop } }) => {
  expect(await session().login('luca@sonnegg.example', 'falsch')).toEqual({
    success: false,
    error: 'E-Mail oder Passwort ist falsch.',
  });
  const asked = await session().login('luca@sonnegg.example', 'gipfeli');
  const tempToken = 'requires2FA' in asked ? asked.tempToken : '';
  expect(asked).toEqual({ success: false, requires2FA: true, tempToken: expect.stringMatching(/./) });
  expect([session().isLoggedIn, await stored()]).toEqual([false, { token: null, user: null, locationId: null }]);

  const { code = '' } = shop.secondFactors[tempToken] ?? {};
  expect(await session().verify2FA(tempToken, code)).toEqual({ success: true });
  expect(session()).toMatchObject({ isLoggedIn: true, user: { id: 'luca' }, posRegisterName: 'Theke' });
  expect(await stored()).toMatchObject({ token: session().token, user: { id: 'luca' } });
});

test('who has no business at the till is refused at every way in, and nothing is kept', async ({
  service: { shop },
}) => {
  const noah = shop.staff.find(({ id }) => id === 'noah');
  if (noah) noah.permissions = { 'pos.refund': true };
  const noPermission = { success: false, error: 'Keine Kassen-Berechtigung.' };
  expect(await session().loginWithPin('noah', '4444')).toEqual(noPermission);
  expect(await session().login('noah@sonnegg.example', 'gipfeli')).toEqual(noPermission);
  expect(
    await session().loginWithToken('token', { id: 'guest', role: 'CUSTOMER', permissions: { pos: true } }),
  ).toEqual({
    success: false,
    error: 'Kein Zugriff. Nur Owner/Staff.',
  });
  expect([session().isLoggedIn, await stored()]).toEqual([false, { token: null, user: null, locationId: null }]);

  if (noah) noah.permissions = { orders: true };
  expect(await session().loginWithPin('noah', '4444')).toEqual({ success: true });
});

test('after a restart without network the same person is still signed in', async ({ service }) => {
  await session().loginWithPin('sandra', '1111');
  const { token, user, posLocationId } = session();
  await service.close();
  useAuthStore.setState(initial);
  const restoring = session().restoreSession();
  await vi.waitFor(() => expect(session()).toMatchObject({ isLoading: false, isLoggedIn: true }));
  expect(session()).toMatchObject({ token, user, posLocationId });
  await restoring;
});

test('a locked register that is loaded anew unlocks nothing, and asks only who unlocks it', async ({
  service: { shop },
}) => {
  await session().loginWithPin('sandra', '1111');
  await session().lockRegister();
  const device = host();
  playHost({ ...device, setLocked: async () => {} }); // a page ends without a word
  useAuthStore.setState(initial);
  playHost(device);
  await session().restoreSession();
  showAlert('Teilzahlung offen');
  const asked = () => shownAlert(useNoticeStore.getState())?.title;
  expect([session().isLocked, shop.lock.locked, asked()]).toEqual([true, true, undefined]);
  await session().loginWithPin('aylin', '3333');
  expect([shop.lock.locked, asked()]).toEqual([false, 'Teilzahlung offen']);
});

test('a right PIN is never called wrong when the service is out of reach', async ({ service }) => {
  await service.close();
  expect(await session().loginWithPin('sandra', '1111')).toEqual({
    success: false,
    error: expect.stringContaining('Ohne Verbindung kommt nur hinein'),
  });
});

test('only an unreadable user removes the stored sign-in', async ({ service: _service }) => {
  await credentials.set('auth_token', 'token');
  await storage.set('pos_locationId', 'sonnegg');
  await session().restoreSession();
  expect(session()).toMatchObject({ isLoading: false, isLoggedIn: false, posLocationId: 'sonnegg' });
  expect(await credentials.get('auth_token')).toBe('token');

  await storage.set('auth_user', '{"id":');
  await session().restoreSession();
  expect([await credentials.get('auth_token'), await storage.get('auth_user')]).toEqual([null, null]);
});

test('texts that are none keep nobody from signing in', async ({ service: { shop } }) => {
  const name = { de: 'Luca' } as never;
  const user = { id: 'sandra', role: 'RESTAURANT_OWNER', name: 5, restaurant: { name }, location: 'Sonnegg' } as never;
  await session().loginWithPin('sandra', '1111');
  // One that the service knows: it would sign out the owner of any other.
  expect(await session().loginWithToken(session().token ?? '', user)).toEqual({ success: true });
  const readable = { name: '5', restaurant: { name: null }, location: null };
  expect(session().user).toMatchObject(readable);
  await storage.set('auth_user', JSON.stringify(user));
  await session().restoreSession();
  expect(session().user).toMatchObject(readable);

  const staff = [{ id: 'luca', name }];
  await storage.set('pos_locationId', 'sonnegg');
  await storage.set('pos_staff_list', JSON.stringify({ locationId: 'sonnegg', staff }));
  shop.failures = [{ kind: 'refuse', status: 500, path: '/pos/staff' }];
  await session().fetchStaffList();
  expect(session().staffList).toEqual([{ id: 'luca', name: null }]);
});

test('signing out keeps the location and its staff', async ({ service: _service }) => {
  await session().loginWithPin('sandra', '1111');
  await session().fetchStaffList();
  const { posLocationId, staffList } = session();
  expect(staffList).toHaveLength(4);
  await Promise.all([session().logout(), session().logout()]);
  expect(session()).toMatchObject({ isLoggedIn: false, user: null, token: null, posLocationId, staffList });
  expect(await stored()).toEqual({ token: null, user: null, locationId: posLocationId });
  expect([getSocket(), useRegisterStatusStore.getState().known]).toEqual([undefined, false]);
});

test('a device that fails keeps nobody signed in', async ({ service: _service }) => {
  await session().loginWithPin('sandra', '1111');
  const stopSound = vi.fn(() => {
    throw new Error('broken');
  });
  soundModule.register({ playAlert() {}, playRingtone() {}, stopSound });
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await session().logout();
  soundModule.register(undefined);
  expect(stopSound).toHaveBeenCalled();
  expect([session().isLoggedIn, getSocket()]).toEqual([false, undefined]);
});

test('somebody else takes a locked register over, and the open channel stays', async ({ service: { shop } }) => {
  await session().loginWithPin('sandra', '1111');
  const socket = getSocket();
  await vi.waitFor(() => expect(socket?.connected).toBe(true));
  await Promise.all([session().lockRegister(), session().lockRegister()]);
  expect([session().isLocked, shop.lock.lockReason]).toEqual([true, 'PAUSE']);
  expect(useRegisterStatusStore.getState()).toMatchObject({ known: true, locked: true, lockReason: 'PAUSE' });

  await session().loginWithPin('aylin', '3333');
  expect(session()).toMatchObject({ isLocked: false, user: { id: 'aylin' } });
  expect([shop.lock.locked, useRegisterStatusStore.getState().locked]).toEqual([false, false]);
  expect(getSocket()).toBe(socket);
  await vi.waitFor(() => expect(useFeaturesStore.getState().ok).toBe(true));
});

test('an owner without a location who unlocks with a password leaves the register where it stands', async ({
  service: _service,
}) => {
  await session().loginWithPin('aylin', '3333');
  const { posLocationId } = session();
  await session().lockRegister();
  const { post } = api;
  vi.spyOn(api, 'post').mockImplementationOnce(async (...request) => {
    const answer = await post<{ user: SignedInUser }>(...request);
    answer.data.user.locationId = null;
    return answer;
  });
  await session().login('sandra@sonnegg.example', 'gipfeli');
  vi.restoreAllMocks();
  expect(session().user).toMatchObject({ id: 'sandra', locationId: null });
  expect(session()).toMatchObject({ isLocked: false, posLocationId });
});

test('a lock that is answered late does not lock out who has signed in since', async ({ service: _service }) => {
  await session().loginWithPin('sandra', '1111');
  const locking = session().lockRegister();
  expect(session().isLocking).toBe(true);
  useAuthStore.setState({ token: 'of somebody else' });
  await locking;
  expect(session()).toMatchObject({ isLocking: false, isLocked: false });
});

test('a late answer to an earlier sign-in does not replace who stands at the register', async ({
  service: { shop },
}) => {
  shop.failures = [{ kind: 'slow', path: '/pos/pin/login', ms: 200, times: 1 }];
  const slow = session().loginWithPin('sandra', '1111');
  await vi.waitFor(() => expect(shop.failures).toEqual([]));
  await session().loginWithPin('aylin', '3333');
  expect(await slow).toMatchObject({ success: false });
  expect([session().user?.id, JSON.parse((await storage.get('auth_user')) ?? '').id]).toEqual(['aylin', 'aylin']);
});

test('a session that runs out while somebody else signs in takes nobody along', async ({ service: _service }) => {
  await session().loginWithPin('sandra', '1111');
  const signingIn = session().loginWithPin('luca', '2222');
  await session().logout({ isExpired: true });
  expect([await signingIn, session().user?.id]).toEqual([{ success: true }, 'luca']);
  expect((await stored()).token).toBe(session().token);
});

test('a sign-in that was given up signs nobody in', async ({ service: { shop } }) => {
  shop.failures = [{ kind: 'slow', path: '/pos/pin/login', ms: 200, times: 1 }];
  const slow = session().loginWithPin('sandra', '1111');
  await vi.waitFor(() => expect(shop.failures).toEqual([]));
  session().cancelSignIn();
  expect(await slow).toMatchObject({ success: false });
  expect([session().isLoggedIn, await credentials.get('auth_token')]).toEqual([false, null]);
});

test('a sign-in that is given up while the disk is slow opens nothing, and leaves who was there', async ({
  service: _service,
}) => {
  await session().loginWithPin('noah', '4444');
  const working = host();
  let goOn: (() => void) | undefined;
  playHost({
    ...working,
    writeCredential: async (...args) => {
      await new Promise<void>((resolve) => {
        goOn = resolve;
      });
      return working.writeCredential(...args);
    },
  });
  const givenUp = session().loginWithPin('sandra', '1111');
  await vi.waitFor(() => expect(goOn).toBeDefined());
  session().cancelSignIn();
  playHost(working);
  goOn?.();
  expect(await givenUp).toMatchObject({ success: false });
  expect(session().user?.id).toBe('noah');
  expect(await stored()).toMatchObject({ token: session().token, user: { id: 'noah' } });
});

test('a register without network locks all the same', async ({ service }) => {
  await session().loginWithPin('sandra', '1111');
  await service.close();
  await session().lockRegister();
  expect(session().isLocked).toBe(true);
});

test('turnover shows only to whom it is granted with exactly true', () => {
  const staff = (permission: unknown) => ({
    id: '1',
    role: 'RESTAURANT_STAFF',
    permissions: { 'pos.reports': permission },
  });
  const cases = [
    [null, false, false],
    [{ id: '1', role: 'RESTAURANT_OWNER' }, true, true],
    [staff(true), true, true],
    [staff(1), true, false],
    [staff(0), false, false],
  ] as const;
  for (const [user, permitted, revenue] of cases) {
    useAuthStore.setState({ user });
    expect([session().hasPermission('pos.reports'), canSeeRevenue(user)]).toEqual([permitted, revenue]);
  }
});

test('a right PIN lets the next person work while the disk is full, and is kept once it takes writes', async ({
  service: { shop },
}) => {
  await session().loginWithPin('noah', '4444');
  const working = host();
  const refuse = async () => {
    throw new Error('Commit failed');
  };
  playHost({ ...working, write: refuse, writeCredential: refuse });
  setClock(quickClock(20));
  expect(await session().loginWithPin('sandra', '1111')).toEqual({ success: true });
  expect(await stored()).toMatchObject({ user: { id: 'noah' } });
  // What she does counts as hers.
  expect(await session().setupPin('9876')).toEqual({ success: true });
  expect(shop.staff.map(({ pin }) => pin)).toEqual(expect.arrayContaining(['9876', '4444']));

  playHost(working);
  await vi.waitFor(async () =>
    expect(await stored()).toMatchObject({ token: session().token, user: { id: 'sandra' } }),
  );
  setClock();
});
