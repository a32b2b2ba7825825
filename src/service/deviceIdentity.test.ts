import { expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { storage } from '../platform/storage.ts';
import { getDeviceId, getStoredDeviceName, setDeviceName } from './deviceIdentity.ts';

test('a device gets one id, however many ask for it', async ({ service: _ }) => {
  await storage.set('device_id', '  ');
  const [id, same] = await Promise.all([getDeviceId(), getDeviceId()]);
  expect(id).toMatch(/^pos-\d{13}-[\da-z]{8}$/);
  expect([same, await storage.get('device_id')]).toEqual([id, id]);
});

test('its name is short, or none', async ({ service: _ }) => {
  await setDeviceName(` ${'Theke'.repeat(20)}`);
  expect(await getStoredDeviceName()).toBe('Theke'.repeat(12));
  await setDeviceName('  ');
  expect([await getStoredDeviceName(), await storage.get('device_name')]).toEqual(['', null]);
});
