import { expect, vi } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { storage } from '../platform/storage.ts';
import { useAuthStore } from '../session/authStore.ts';
import { fetchReceiptSettings, lastReceiptSettings } from './receiptSettings.ts';

test('without the service receipts go by what the same location had last', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const { vatNumber } = (await fetchReceiptSettings()) ?? {};
  expect(vatNumber).toMatch(/^CHE/);
  await vi.waitFor(async () => expect(await storage.get('pos_receipt_settings_v1')).toContain(vatNumber));

  shop.failures = [{ kind: 'refuse', status: 500, path: '/pos/receipt-settings' }];
  expect(await lastReceiptSettings()).toMatchObject({ vatNumber });
  useAuthStore.setState({ posLocationId: 'thun' });
  expect(await lastReceiptSettings()).toBeNull();

  // A letterhead that is none would keep the receipt from being printed.
  shop.failures = [];
  const odd = { bonHeader: { de: 'Willkommen' }, bonFooter: 5, inactivityLockSec: '30' } as never;
  shop.receiptSettings = { ...shop.receiptSettings, ...(odd as object) };
  expect(await lastReceiptSettings()).toMatchObject({
    bonHeader: null,
    bonFooter: '5',
    inactivityLockSec: 30,
    vatNumber,
  });
  shop.failures = [{ kind: 'refuse', status: 500, path: '/pos/receipt-settings' }];

  // An earlier version did not say whose they are.
  await storage.set('pos_receipt_settings_v1', JSON.stringify({ vatNumber }));
  expect(await lastReceiptSettings()).toEqual({ vatNumber });
});
