import { vi } from 'vitest';
import type { Shop } from '../demo/shop.ts';
import type { HostFunctions } from '../host/functions.ts';
import * as texts from '../src/i18n/texts.ts';
import type { Device } from './device.ts';
import type { Life } from './life.ts';
import { type Network, SERVICE } from './network.ts';
import type { World } from './world.ts';

interface Surroundings {
  world: World;
  shop: Shop;
  device: Device;
  network: Network;
}

/**
 * Starts the register anew: fresh modules on an old disk, with its sync, and with people who sign in when it asks. The
 * answer waits until somebody is signed in.
 */
export async function startRegister(
  { world, shop, device, network }: Surroundings,
  life: Life,
): Promise<() => Promise<void>> {
  vi.resetModules();
  // Texts have no memory, and take long to read in.
  vi.doMock('../src/i18n/texts.ts', () => texts);
  vi.stubGlobal('fetch', network.fetchFor(life));
  const { setClock } = await import('../src/platform/clock.ts');
  const { hostEvents, useHostFunctions: playHost } = await import('../src/platform/host.ts');
  const { setServiceAddress } = await import('../src/platform/serviceAddress.ts');
  setClock({ now: world.now, random: world.random, after: life.after });
  playHost({
    ...device.functionsFor(life),
    networkState: async () => ({ connected: !network.cut }),
  } as HostFunctions);
  network.onChange = () => hostEvents.networkChanged({ connected: !network.cut });
  setServiceAddress(SERVICE);

  const { setApiSession } = await import('../src/session/api.ts');
  const { useAuthStore } = await import('../src/session/authStore.ts');
  const { initOfflineSync } = await import('../src/session/offlineSync.ts');
  setApiSession(useAuthStore.getState);

  const signInSoon = () =>
    life.after(world.between(1000, 30000), async () => {
      const { id, pin = '' } = shop.staff[world.between(0, shop.staff.length - 1)] ?? {};
      const { success } = await useAuthStore.getState().loginWithPin(String(id), pin);
      if (!success) signInSoon();
    });
  let stopSync = () => {};
  useAuthStore.subscribe(({ isLoggedIn }, before) => {
    if (isLoggedIn === before.isLoggedIn) return;
    if (isLoggedIn) stopSync = initOfflineSync();
    else {
      stopSync();
      signInSoon();
    }
  });
  void useAuthStore
    .getState()
    .restoreSession()
    .then(() => {
      if (!useAuthStore.getState().isLoggedIn) signInSoon();
    });

  return () =>
    new Promise((resolve) => {
      if (useAuthStore.getState().isLoggedIn) return resolve();
      const stop = useAuthStore.subscribe(({ isLoggedIn }) => {
        if (!isLoggedIn) return;
        stop();
        resolve();
      });
    });
}
