/*
 * Runs the caller settings against a demo shop, with a new settings store in each test that needs
 * one, so that defaults such as callerAvailable null hold at the start. The tests call the store's
 * actions as the tab would, then check the store, the requests the shop received and the alert on
 * display. Failures are planted with fail before the action that shall meet them. The last table
 * checks only the wording of the modem's state.
 */
import { beforeEach, expect } from 'vitest';
import { fail } from '../../../demo/requests/failures.ts';
import { alert, press, signIn, startPayments, until } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { FRITZ_ENABLED_KEY, FRITZ_IP_KEY, getFritzStatus } from '../../contacts/monitors/fritzMonitor.ts';
import type { ModemMonitorState } from '../../contacts/monitors/usbModemMonitor.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { storage } from '../../platform/storage.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { createSettingsStore } from '../settingsStore.ts';
import { modemLine } from './statusLines.ts';

/**
 * Replaces only the user in the auth store. It has to run before openCallerSettings, which reads
 * the role once, when it is called.
 */
const asUser = (role: string) => useAuthStore.setState({ user: { id: 'somebody', role } });

beforeEach(startPayments);

// Covers one device list from load to removal, first for staff and then for the owner.
test('the owner lets phones in and removes them; staff do not even see a list', async ({ service: { shop } }) => {
  await signIn(shop);
  const removed = { id: 'old', name: 'Alt', source: 'app' as const, lastSeenAt: null, revokedAt: '2026-12-01' };
  // The first device carries a revokedAt and must be filtered out; the second overrides it with
  // null and stays. Its null name tests the change to empty text.
  shop.callerDevices = [removed, { ...removed, id: 'bridge', name: null, revokedAt: null }];
  asUser('RESTAURANT_STAFF');
  const settings = createSettingsStore().getState;
  // The second pair of parentheses calls the returned stop at once, so the staff's visit leaves no
  // subscriptions behind.
  settings().openCallerSettings()();
  expect(shop.requests.filter(({ url }) => url.includes('/caller/devices'))).toEqual([]);

  asUser('RESTAURANT_OWNER');
  const close = settings().openCallerSettings();
  await until(() => expect(settings().callerDevices).toMatchObject([{ id: 'bridge', name: '', source: 'app' }]));
  // Both calls start before either is answered. The first sets pairing before it waits, so the
  // second returns early and just one request ends in /pair.
  await Promise.all([settings().handleCallerPair(), settings().handleCallerPair()]);
  expect(settings().pairingCode).toBe(shop.callerPairing?.code);
  expect(shop.requests.filter(({ url }) => url.endsWith('/pair'))).toHaveLength(1);

  for (const device of settings().callerDevices) settings().handleCallerDeviceRemove(device);
  // The name is empty, so the question opens with the id. Nothing is deleted until the alert's own
  // button is pressed.
  expect(alert()?.text).toMatch(/^bridge\n\nDieses Gerät wirklich entfernen/);
  press('Entfernen');
  await until(() => expect(settings().callerDevices).toEqual([]));
  close();
});

// The planted fault hits the DELETE once. The list still empties because handleCallerDeviceRemove
// loads it again after a failure as well.
test('a phone that was removed before the service reported a fault is off the list', async ({ service: { shop } }) => {
  await signIn(shop);
  shop.callerDevices = [{ id: 'lost', name: 'Handy', source: 'app', lastSeenAt: null, revokedAt: null }];
  const settings = createSettingsStore().getState;
  await settings().loadCallerDevices();
  fail(shop, { kind: 'fault', path: 'DELETE /pos/caller/devices/', times: 1 });
  for (const device of settings().callerDevices) settings().handleCallerDeviceRemove(device);
  press('Entfernen');
  await until(() => expect(settings().callerDevices).toEqual([]));
});

// Each row holds the refusal, the expected alert and the expected callerAvailable. A 500 passes
// its own text on and leaves null, as nothing is known yet; a 404 means the service lacks the
// feature, so the flag turns false.
test.for([
  [{ status: 500, error: 'quota' }, 'quota', null],
  [{ status: 404, error: 'not_found' }, 'Benötigt Server-Update.', false],
] as const)('no code after %j', async ([refusal, text, callerAvailable], { service: { shop } }) => {
  await signIn(shop);
  const settings = createSettingsStore().getState;
  fail(shop, { kind: 'refuse', ...refusal });
  await settings().handleCallerPair();
  expect([alert()?.text, settings().callerAvailable, settings().pairing]).toEqual([text, callerAvailable, false]);
});

test('an address that was typed at once is not replaced by the stored one', async ({ service: _ }) => {
  await storage.change({ [FRITZ_ENABLED_KEY]: '0', [FRITZ_IP_KEY]: '10.0.0.1' });
  const settings = createSettingsStore().getState;
  const close = settings().openCallerSettings();
  // Typed in the same turn as the opening, before the stored address can arrive, so the later
  // answer finds a field that differs from the default.
  settings().setFritzIp('10.0.0.7');
  // Nothing visible happens when the stored address is dropped, so there is nothing to wait for;
  // two more reads give the earlier ones time to finish.
  await storage.get(FRITZ_IP_KEY);
  await storage.get(FRITZ_IP_KEY);
  expect(settings().fritzIp).toBe('10.0.0.7');
  close();
});

test('only what looks like an address is a router', async ({ service: _ }) => {
  await storage.change({ [FRITZ_ENABLED_KEY]: '0', [FRITZ_IP_KEY]: '10.0.0.1' });
  const settings = createSettingsStore().getState;
  const close = settings().openCallerSettings();
  await until(() => expect(settings().fritzIp).toBe('10.0.0.1'));
  // A host name, an address of three parts and an empty field each fail the pattern, so the switch
  // stays off and no monitor starts.
  for (const address of ['fritz.box', '192.168.1', '']) {
    settings().setFritzIp(address);
    settings().handleFritzToggle(true);
    expect([settings().fritzEnabled, getFritzStatus(), alert()?.title]).toEqual([false, 'off', 'Fehler']);
    press('OK');
  }
  settings().setFritzIp(' 999.1.1.1 ');
  settings().handleFritzToggle(true);
  expect([settings().fritzEnabled, settings().fritzStatus]).toEqual([true, 'connecting']);
  settings().handleFritzToggle(false);
  expect(settings().fritzStatus).toBe('off');
  close();
});

test('a number that cannot be looked up is told', async ({ service: { shop } }) => {
  await signIn(shop);
  const settings = createSettingsStore().getState;
  // A blank number returns before any lookup. The next one is looked up without its outer spaces
  // and ends without an alert; only the refused lookup further down raises one.
  settings().setCallerTestNumber('  ');
  await settings().handleCallerTest();
  settings().setCallerTestNumber(' 079 555 21 14 ');
  await settings().handleCallerTest();
  expect([shop.callerEvents, alert()]).toEqual([[], undefined]);
  fail(shop, { kind: 'refuse' });
  await settings().handleCallerTest();
  expect(alert()?.text).toMatch(/^Nummer konnte nicht geprüft werden/);
});

// Text expectations match as part of the line, the patterns only at its start. The rows leave out
// fields they do not need, hence the cast below.
test.each([
  [{ status: 'ready', gci: 'A6', learned: true }, 'Bereit — wartet auf Anrufe · ETSI V.23 (erkannt)'],
  [{ status: 'ready', gci: 'B5' }, 'Bereit — wartet auf Anrufe · Bell 202'],
  [{ status: 'error' }, 'Fehler — Modem antwortet nicht. Modem aus- und wieder einstecken (?)'],
  [{ status: 'error', error: 'permission_denied' }, /^USB-Zugriff abgelehnt/],
  [{ status: 'permission' }, /^Bitte auf der Kasse den USB-Zugriff erlauben/],
  [{ status: 'off' }, 'Aus'],
])('the modem %j says %s', (state, text) =>
  expect(modemLine(state as ModemMonitorState, useLanguageStore.getState().t).text).toMatch(text),
);
