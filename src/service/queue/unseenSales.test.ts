import { expect, vi } from 'vitest';
import { sampleSale } from '../../../demo/sampleSale.ts';
import { test } from '../../../fixtures/shop.ts';
import { credentials } from '../../platform/credentials.ts';
import { host } from '../../platform/host.ts';
import { storage } from '../../platform/storage.ts';

/** The register as it starts anew on its device, with somebody signed in. */
async function start(url: string) {
  const functions = host();
  vi.resetModules();
  const { useHostFunctions: playHost } = await import('../../platform/host.ts');
  const { setServiceAddress } = await import('../../platform/serviceAddress.ts');
  const { useNoticeStore } = await import('../../platform/notices.ts');
  const { api, setApiSession } = await import('../api.ts');
  const { drainQueue } = await import('./offlineSync.ts');
  playHost(functions);
  setServiceAddress(url);
  setApiSession(() => ({ user: { id: 'sandra' }, posLocationId: 'sonnegg', isLoggedIn: true, async logout() {} }));
  return { api, drainQueue, told: () => useNoticeStore.getState().alerts.map(({ text }) => text) };
}

test.for<['fault' | 'refuse', status: string, told: string[]]>([
  ['fault', 'COMPLETED', [expect.stringMatching(/ CHF \d+\.\d\d: gebucht$/)]],
  ['fault', 'CANCELLED', []],
  ['refuse', '', []],
])(
  'after a restart the register asks what became of a sale at which the service failed: %s %s',
  async ([kind, status, told], { service: { shop, url } }) => {
    shop.sessions.t1 = 'sandra';
    await credentials.set('auth_token', 't1');
    const first = await start(url);
    shop.failures = [{ kind, path: 'POST /pos/orders' }];
    await expect(first.api.post('/pos/orders', sampleSale(shop, undefined, { clientId: 'a' }))).rejects.toThrow('500');
    // It is still in the cart, and whoever pays there again hears the rest.
    await first.drainQueue();
    expect(first.told()).toEqual([]);

    Object.assign(shop.orders.find(({ clientId }) => clientId === 'a') ?? {}, { status });

    const second = await start(url);
    shop.failures = [{ kind: 'refuse', path: 'GET /pos/orders/' }];
    await second.drainQueue();
    expect(second.told()).toEqual([]);
    shop.failures = [];
    await second.drainQueue();
    await second.drainQueue();
    expect(second.told()).toEqual(told);
    await expect.poll(() => storage.get('pos_unseen_sales_v1')).toBe('[]');
  },
);
