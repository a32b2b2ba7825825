import { expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { storage } from '../platform/storage.ts';
import { useFeaturesStore } from '../shop/featuresStore.ts';
import {
  getAutoPrintChannelEnabled,
  getEftMerchantCopyPrintEnabled,
  getPosReceiptAutoPrintEnabled,
  getReceiptAutoPrintEnabled,
  setEftMerchantCopyPrintEnabled,
} from './printSwitches.ts';

const setJeweller = (jewelryMode: boolean) =>
  useFeaturesStore.setState(({ features }) => ({ features: { ...features, jewelryMode } }));

test('what a register prints by itself until somebody says otherwise', async ({ service: _ }) => {
  await storage.set('pos_auto_print_incoming', 'true');
  await storage.set('pos_auto_print_kiosk', 'false');
  expect(await Promise.all((['online', 'kiosk', 'quindle'] as const).map(getAutoPrintChannelEnabled))).toEqual([
    true,
    false,
    true,
  ]);
  expect([await getReceiptAutoPrintEnabled(), await getPosReceiptAutoPrintEnabled()]).toEqual([true, false]);

  const copies: boolean[] = [];
  for (const isJeweller of [true, false]) {
    setJeweller(isJeweller);
    copies.push(await getEftMerchantCopyPrintEnabled());
  }
  await setEftMerchantCopyPrintEnabled(true);
  expect([...copies, await getEftMerchantCopyPrintEnabled()]).toEqual([true, false, true]);
  expect(await storage.get('pos_print_eft_merchant_copy')).toBe('true');
});
