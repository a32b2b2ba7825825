/*
 * Checks how the receipt settings are loaded, edited and saved against the shop of the fixtures.
 * Each test signs in, makes a settings store of its own and compares the shop's record with the
 * store's copy. Together they hold the save to two rules: it must not wipe what the location has,
 * and it must not lose edits that are still waiting.
 */
import { expect } from 'vitest';
import { alerts } from '../../../fixtures/cart.ts';
import { done, signIn, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { resolveDrawerSetting } from '../../printing/cashDrawer.ts';
import { lastReceiptSettings } from '../../printing/receiptSettings.ts';
import { useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { currentLocation } from '../../session/authStore.ts';
import { createSettingsStore } from '../settingsStore.ts';

const settingsPath = '/pos/receipt-settings';

test('settings that did not load are neither edited nor saved', async ({ service: { shop } }) => {
  await signIn(shop);
  const { bonHeader } = shop.receiptSettings;
  const settings = createSettingsStore().getState;
  // With the load refused, the store holds only its empty first values. The edit is dropped, so
  // the copy stays undirty, and the save answers false before it asks the service; otherwise the
  // empty header would replace the shop's.
  shop.failures = [{ kind: 'refuse', path: settingsPath }];
  await settings().fetchReceiptSettings();
  settings().editReceipt({ bonFooter: 'Ade' });
  expect([settings().receiptState, settings().receiptDirty]).toEqual(['failed', false]);
  shop.failures = [];
  expect(await settings().handleReceiptSave()).toBe(false);
  expect(shop.receiptSettings.bonHeader).toBe(bonHeader);
  await settings().fetchReceiptSettings();
  expect(settings().receiptSettings).toMatchObject({ bonHeader });
});

test('a save takes the whole record along, and this register goes by it at once', async ({ service: { shop } }) => {
  await signIn(shop);
  // A field that the form doesn't know must survive the save, which spreads the edits over the
  // record as read.
  Object.assign(shop.receiptSettings, { newField: 'stays' });
  const settings = createSettingsStore().getState;
  await settings().fetchReceiptSettings();
  settings().editReceipt({ bonHeader: 'Neu', openDrawerOnPrint: false });
  const saving = settings().handleGlobalSave();
  // Comes while the save is under way. The save took its edits when it was called, so "Ade" isn't
  // sent, and receiptDirty stays true for the next one.
  settings().editReceipt({ bonFooter: 'Ade' });
  await saving;
  expect(shop.receiptSettings).toMatchObject({ newField: 'stays', bonHeader: 'Neu' });
  expect(shop.receiptSettings.bonFooter).not.toBe('Ade');
  expect([alerts(), done(), settings().receiptDirty]).toEqual([[], 'Alle Änderungen gespeichert', true]);

  useOfflineQueueStore.setState({ isOnline: false });
  await until(async () => expect(await lastReceiptSettings()).toMatchObject({ bonHeader: 'Neu' }));
  useOfflineQueueStore.setState({ isOnline: true });
  // The drawer setting that was just saved, false, wins here although the function passed in
  // answers true.
  expect(await resolveDrawerSetting(currentLocation(), async () => true)).toBe(false);

  // The save of so long a logo must fail with one alert and leave the edits waiting.
  settings().editReceipt({ logoUrl: `data:image/jpeg;base64,${'A'.repeat(300_000)}` });
  await settings().handleGlobalSave();
  expect([alerts(), settings().receiptDirty]).toEqual([['Fehler'], true]);
});

test('a save leaves alone what has changed elsewhere since the screen was opened', async ({ service: { shop } }) => {
  await signIn(shop);
  const settings = createSettingsStore().getState;
  await settings().fetchReceiptSettings();
  Object.assign(shop.receiptSettings, {
    vatNumber: 'CHE-999.999.999',
    bonHeader: 'Aus dem Panel',
    inactivityLockSec: 60,
  });
  // Only the footer is edited. The save reads the record afresh and lays this one change over it,
  // so the other three values stay as they were set elsewhere.
  settings().editReceipt({ bonFooter: 'Ade' });
  await settings().handleReceiptSave(true);
  const now = { vatNumber: 'CHE-999.999.999', bonHeader: 'Aus dem Panel', bonFooter: 'Ade', inactivityLockSec: 60 };
  expect([shop.receiptSettings, settings().receiptSettings]).toMatchObject([now, now]);
  // The 60 seconds that came in with the save's fresh read also switch autolockOn to true.
  expect([settings().autolockOn, settings().receiptDirty]).toEqual([true, false]);
});
