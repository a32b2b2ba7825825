/*
 * Runs the features store against the fixture service: which answer counts when loads fail,
 * overlap or end after a change of location, and how raw values are read. The store and its
 * remembered answers are shared state, so within a test the order of sign-in, location change and
 * load decides the result.
 */
import { expect, vi } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { fillHooks } from '../app/wiring.ts';
import { storage } from '../platform/storage.ts';
import { getSocket } from '../service/realtime.ts';
import { useAuthStore } from '../session/authStore.ts';
import { deriveModeFromCategory, getBusinessMode, isJewelryMode } from './businessMode.ts';
import { useFeaturesStore } from './featuresStore.ts';

const { load, reset } = useFeaturesStore.getState();

test('the last good answer of a location counts until a newer one comes', async ({ service: { shop } }) => {
  const user = { id: 'sandra', role: 'RESTAURANT_OWNER', restaurant: { category: 'Coiffeur & Kosmetik' } };
  const stand = (posLocationId: string) => useAuthStore.setState({ user, posLocationId });
  const works = () => {
    const { features, kept, ok } = useFeaturesStore.getState();
    return [getBusinessMode(), isJewelryMode(), features.taxExempt, kept, ok];
  };
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  stand('bern');
  // No answer is known yet, so the mode comes from the category and not from the default "food".
  expect(works()).toEqual(['service', false, false, false, false]);
  Object.assign(shop.features, { businessMode: 'retail', jewelryMode: true, taxExempt: true });
  await load();
  expect(works()).toEqual(['retail', true, true, true, true]);

  // Without its sessions the service gives no good answer: ok falls to false, but kept stays true
  // and the features remain.
  shop.sessions = {};
  await load();
  expect(works()).toEqual(['retail', true, true, true, false]);

  // Another location, and after a sign-in or a restart the first one again, before any answer.
  stand('thun');
  await load();
  expect(works()).toEqual(['service', false, false, false, false]);
  reset();
  stand('bern');
  const answered = load();
  await vi.waitFor(() => expect(works()).toEqual(['retail', true, true, true, false]));
  // The features above came from the remembered answer: this load has not ended.
  expect(useFeaturesStore.getState().loaded).toBe(false);
  await answered;
});

test('an answer from before a change does not undo it', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const { fetch } = globalThis;
  // The first answer is fetched, then held back until a second load has brought the changed value.
  // Its load number is then lower than that of the newest answer, so the store drops it.
  vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...request) => {
    const late = await fetch(...request);
    shop.features.vPointsAccept = false;
    await load();
    return late;
  });
  await load();
  expect(useFeaturesStore.getState()).toMatchObject({ ok: true, features: { vPointsAccept: false } });
});

test('after a failed load the next connection of the event channel brings the features', async ({
  service: { shop },
}) => {
  fillHooks();
  shop.failures = [{ kind: 'refuse', status: 503, path: '/pos/features' }];
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  // The failed load must have ended and the channel stand, so that the reconnect below is what
  // brings the features.
  await vi.waitFor(() => expect([useFeaturesStore.getState().loaded, getSocket()?.connected]).toEqual([true, true]));
  shop.failures = [];
  getSocket()?.disconnect().connect();
  await vi.waitFor(() => expect(useFeaturesStore.getState().ok).toBe(true));
  await useAuthStore.getState().logout();
});

test('an answer that comes late is kept for its own location', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  useAuthStore.setState({ posLocationId: 'chur' });
  shop.features = { taxExempt: true };
  const late = load();
  // The load above took its location before its first wait, so the request stays chur's although
  // the register is now at visp.
  useAuthStore.setState({ posLocationId: 'visp' });
  await late;
  expect(useFeaturesStore.getState().features.taxExempt).toBe(false);
  // The load does not wait for this write. The answer is stored as sent, without the defaults.
  await vi.waitFor(async () => expect(await storage.get('pos_features_v1')).toContain('"chur":{"taxExempt":true}'));
});

test('versions and strict switches are read, and what the service leaves out is at its default', async ({
  service: { shop },
}) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  shop.features = { chat: false };
  await load();
  // Leaves out chat, which must return to true and not keep the false from before. Versions go
  // through Number and a lowest value: splitUpdate 1 is below 2 and gives 0, while '1' and true
  // give 1 where 1 is the lowest.
  shop.features = {
    splitUpdate: 1,
    splitRefused: '1',
    multiEan: true,
    coursePrintSplit: 'true',
    jewelryMode: true,
    x: 5,
  };
  await load();
  expect(useFeaturesStore.getState().features).toMatchObject({
    chat: true,
    splitUpdate: 0,
    splitRefused: 1,
    multiEan: 1,
    coursePrintSplit: false,
    jewelryMode: true,
    x: 5,
  });
});

test('the business category names a mode by whole words', () => {
  const cases = [
    ['Pizzeria Bar', 'food'],
    ['Velo-Werkstatt und Shop', 'retail'],
    ['Bars', 'retail'],
    ['BÄCKEREI', 'food'],
    ['', 'food'],
    ['Schlüsseldienst Garage', 'service'],
    ['Café und Kosmetik', 'service'],
    ['Take-away', 'food'],
  ] as const;
  expect(cases.map(([category]) => [category, deriveModeFromCategory(category)])).toEqual(cases);
});
