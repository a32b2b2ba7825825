/*
 * Runs the business switches of the settings store against the demo shop and compares what the
 * service holds, shop.switches, with what the screen would show, settings(). openAsOwner()
 * prepares an owner and a store that has read once; fail() then makes chosen requests slow,
 * refused or lost. Alerts show whether the owner was told of a failure.
 */
import { beforeEach, expect } from 'vitest';
import { fail } from '../../../demo/requests/failures.ts';
import type { Shop } from '../../../demo/shop.ts';
import { alerts } from '../../../fixtures/cart.ts';
import { alert, signIn, startPayments } from '../../../fixtures/checkout.ts';
import { test } from '../../../fixtures/shop.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import { createSettingsStore } from '../settingsStore.ts';

beforeEach(startPayments);

async function openAsOwner(shop: Shop) {
  await signIn(shop);
  shop.sessions.token = 'sandra';
  useAuthStore.setState({ user: { id: 'sandra', role: 'RESTAURANT_OWNER', locationId: 'sonnegg' } });
  // With the features forgotten, the first reading also asks for courses. This has to come before
  // the store is made, because the store takes its first coursesOn from there.
  useFeaturesStore.getState().reset();
  const settings = createSettingsStore().getState;
  await settings().fetchBusinessSettings();
  return settings;
}

test('a channel changes alone, also where the panel has changed others since', async ({ service: { shop } }) => {
  const settings = await openAsOwner(shop);
  // Changed behind the store's back, after it has read. Sending the store's own copy would switch
  // delivery on again.
  shop.switches.allowDelivery = false;
  // Each change sends the whole set, so the second must read only after the first has been
  // written, or it would undo it.
  await Promise.all([
    settings().handleToggleFulfillment('allowPickup', false),
    settings().handleToggleFulfillment('reservationEnabled', false),
  ]);
  const now = { allowDineIn: true, allowPickup: false, allowDelivery: false, reservationEnabled: false };
  expect([shop.switches, settings().fulfillment]).toMatchObject([now, now]);

  // Pickup and delivery are off by now, so this is the last channel. The store refuses by itself
  // and sends nothing.
  await settings().handleToggleFulfillment('allowDineIn', false);
  expect([alert()?.text, shop.switches.allowDineIn]).toEqual(['Mindestens eine Bestellart muss aktiv sein', true]);
  // The handler reads the settings before it writes; with that reading refused, no change goes
  // out.
  fail(shop, { kind: 'refuse', path: '/settings', times: 1 });
  await settings().handleToggleFulfillment('allowDelivery', true);
  expect([shop.switches, settings().fulfillment]).toMatchObject([now, now]);
});

test('whoever leaves while a change is on its way, and comes back, finds it', async ({ service: { shop } }) => {
  const settings = await openAsOwner(shop);
  fail(shop, { kind: 'slow', path: 'PUT /', ms: 500 });
  // Deliberately not awaited: both changes are still on their way when the second store is made.
  void settings().handleToggleFulfillment('allowDelivery', false);
  void settings().handleToggleOnline();
  const back = createSettingsStore().getState;
  // The reading queues behind the pending changes of the same part, although another store started
  // them, and so finds their result.
  await back().fetchBusinessSettings();
  expect(back()).toMatchObject({ businessOnline: false, fulfillment: { allowDelivery: false } });
  await back().handleToggleFulfillment('allowPickup', false);
  expect(shop.switches).toMatchObject({ isOnline: false, allowDelivery: false, allowPickup: false });
});

test('what could not be read is switched only after it was', async ({ service: { shop } }) => {
  shop.switches.isOnline = false;
  // Each is refused once, so the first reading leaves two parts unread and the second can succeed.
  fail(shop, { kind: 'refuse', path: 'restaurant-status', times: 1 }, { kind: 'refuse', path: '/features', times: 1 });
  const settings = await openAsOwner(shop);
  expect(settings().unreadBusiness.toSorted()).toEqual(['courses', 'online']);
  await settings().fetchBusinessSettings();
  expect(settings()).toMatchObject({ unreadBusiness: [], businessOnline: false, coursesOn: true });
});

test.for(['lost', 'fault'] as const)('no failure where the change holds after all: %s', async (kind, { service }) => {
  const { shop } = service;
  const settings = await openAsOwner(shop);
  // The change reaches the shop, but the answer does not say so. The store then asks how things
  // stand and finds what was wanted.
  fail(shop, { kind, path: 'PUT /' });
  await settings().handleToggleOnline();
  await settings().handleToggleCourses();
  await settings().handleToggleFulfillment('allowDelivery', false);
  await settings().handleToggleVPoints(false);
  expect(shop.switches).toMatchObject({ isOnline: false, coursesEnabled: false, vPointsAccept: false });
  expect(settings()).toMatchObject({ businessOnline: false, coursesOn: false, fulfillment: { allowDelivery: false } });
  expect([alerts(), settings().unreadBusiness, settings().pointsUnread]).toEqual([[], [], false]);

  // Now the question afterwards fails as well, so each handler raises an alert and its switch
  // counts as unread.
  fail(shop, { kind: 'unreachable' });
  await settings().handleToggleOnline();
  await settings().handleToggleVPoints(true);
  expect([alerts().length, settings().unreadBusiness, settings().pointsUnread]).toEqual([2, ['online'], true]);
  // Called without failures, this lets the service answer normally again.
  fail(shop);
  await Promise.all([settings().fetchBusinessSettings(), settings().readVPoints()]);
  expect(settings()).toMatchObject({ unreadBusiness: [], businessOnline: false, pointsUnread: false });
});

test('an older service says what it lacks', async ({ service: { shop } }) => {
  const settings = await openAsOwner(shop);
  fail(shop, { kind: 'refuse', status: 404, path: '/vpoints' }, { kind: 'refuse', status: 404, path: '/timeclock' });
  await settings().handleToggleVPoints(false);
  await settings().loadTimeclockEntries();
  expect(alert()?.text).toMatch(/^V-Points sind auf diesem Server noch nicht verfügbar/);
  expect(settings()).toMatchObject({ pointsBusy: false, timeclockUnsupported: true });
});
