import { expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { storage } from '../platform/storage.ts';
import { useFeaturesStore } from '../shop/featuresStore.ts';
import {
  getAutoPrintChannelEnabled,
  getEftMerchantCopyPrintEnabled,
  getEftReceiptPrintEnabled,
  getParkReceiptEnabled,
  setEftMerchantCopyPrintEnabled,
  setParkReceiptEnabled,
} from './printSwitches.ts';

test('the one switch of earlier versions stands for the channels that have none of their own', async ({
  service: _,
}) => {
  await storage.change({ pos_auto_print_incoming: 'true', pos_auto_print_kiosk: 'false' });
  expect([
    await getAutoPrintChannelEnabled('online'),
    await getAutoPrintChannelEnabled('kiosk'),
    await getAutoPrintChannelEnabled('quindle'),
  ]).toEqual([true, false, true]);
});

test('a switch holds at once, and jewellers get the merchant copy until somebody decides', async ({ service: _ }) => {
  const jewelryMode = (on: boolean) =>
    useFeaturesStore.setState(({ features }) => ({ features: { ...features, jewelryMode: on } }));
  expect([await getEftReceiptPrintEnabled(), await getParkReceiptEnabled()]).toEqual([true, false]);
  const setting = setParkReceiptEnabled(true);
  expect(await getParkReceiptEnabled()).toBe(true);
  await setting;
  expect(await storage.get('pos_print_park_receipt')).toBe('true');

  jewelryMode(true);
  expect(await getEftMerchantCopyPrintEnabled()).toBe(true);
  jewelryMode(false);
  expect(await getEftMerchantCopyPrintEnabled()).toBe(false);
  await setEftMerchantCopyPrintEnabled(true);
  expect(await getEftMerchantCopyPrintEnabled()).toBe(true);
});
