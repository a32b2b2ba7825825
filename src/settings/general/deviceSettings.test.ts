/*
 * Checks what the settings store does with device choices, sounds and the inactivity lock when
 * edits and reads overlap. Each test makes a store of its own, and edits something before the
 * matching read has ended. It then compares the state, and for choices and sounds also what lies
 * in storage.
 */
import { expect } from 'vitest';
import { signIn, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { storage } from '../../platform/storage.ts';
import { createSettingsStore } from '../settingsStore.ts';

test('each change is stored, and none by itself', async ({ service: _ }) => {
  // 'round' is no known table view, so the state must keep its default 'grid'. The stored 'false'
  // must lose against the edit made while loading runs.
  await storage.change({ pos_view_mode: 'squares', pos_tables_view_mode: 'round', pos_screensaver_enabled: 'false' });
  const settings = createSettingsStore().getState;
  const loading = settings().loadDeviceSettings();
  settings().changeDevice({ screensaverEnabled: true });
  await loading;
  expect(settings()).toMatchObject({ posViewMode: 'squares', tablesViewMode: 'grid', screensaverEnabled: true });
  // Of these only "45" reaches the shortest delay of 5, so it alone is written, while the state
  // keeps the last text, "4".
  for (const screensaverDelay of ['3', '', '4', '45', '4']) settings().changeDevice({ screensaverDelay });
  await until(async () => expect(await storage.get('pos_screensaver_delay_sec')).toBe('45'));
  expect(settings().screensaverDelay).toBe('4');
  // Loading must write nothing back: the unknown text stays, and the pager's key is still absent.
  const untouched = await Promise.all(['pos_tables_view_mode', 'pos_pager_enabled'].map((key) => storage.get(key)));
  expect(untouched).toEqual(['round', null]);
});

test('a sound changes alone, also before the others were read', async ({ service: _ }) => {
  await storage.set('pos_sound_settings', JSON.stringify({ enabled: false, volume: 'low' }));
  const settings = createSettingsStore().getState;
  settings().saveSoundSettings({ vibration: false });
  await settings().loadSounds();
  const sounds = { enabled: false, volume: 'low', sound: 'alert', vibration: false };
  expect(settings().sounds).toMatchObject(sounds);
  await until(async () => expect(await storage.getJson('pos_sound_settings')).toMatchObject(sounds));
});

test('the lock comes back as it was switched off', async ({ service: { shop } }) => {
  await signIn(shop);
  const settings = createSettingsStore().getState;
  settings().handleAutolockToggle(true);
  // Before the receipt settings are read, the switch must change nothing and leave nothing to
  // save.
  expect([settings().autolockOn, settings().receiptDirty]).toEqual([false, false]);
  await settings().fetchReceiptSettings();
  const seconds = () => settings().receiptSettings.inactivityLockSec;
  settings().handleAutolockToggle(true);
  expect(seconds()).toBe(300);
  settings().editAutolock('90');
  settings().handleAutolockToggle(false);
  expect([seconds(), settings().autolockOn, settings().receiptDirty]).toEqual([0, false, true]);
  // Switching on again brings back the 90 typed before, not the 300 of the first time.
  settings().handleAutolockToggle(true);
  expect(seconds()).toBe(90);
  settings().editAutolock('');
  expect([seconds(), settings().autolockOn]).toEqual([0, true]);
});
