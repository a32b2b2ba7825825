import { expect } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { useAuthStore } from '../session/authStore.ts';
import { deriveModeFromCategory, getBusinessMode, isJewelryMode } from './businessMode.ts';
import { useFeaturesStore } from './featuresStore.ts';

const { load, reset } = useFeaturesStore.getState();

test('after a failed load the mode comes from the category, and the rest stays', async ({ service: { shop } }) => {
  const user = { id: 'sandra', role: 'RESTAURANT_OWNER', restaurant: { category: 'Coiffeur & Kosmetik' } };
  useAuthStore.setState({ user });
  expect(getBusinessMode()).toBe('service');

  await useAuthStore.getState().loginWithPin('sandra', '1111');
  useAuthStore.setState({ user });
  Object.assign(shop.features, { businessMode: 'retail', jewelryMode: true, reservation: true });
  await load();
  expect([getBusinessMode(), isJewelryMode()]).toEqual(['retail', true]);

  shop.sessions = {};
  await load();
  expect([getBusinessMode(), isJewelryMode()]).toEqual(['service', false]);
  expect(useFeaturesStore.getState()).toMatchObject({ loaded: true, ok: false, features: { reservation: true } });

  reset();
  expect(useFeaturesStore.getState()).toMatchObject({ loaded: false, features: { reservation: false } });
});

test('versions and strict switches are read, and what the service leaves out is at its default', async ({
  service: { shop },
}) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  shop.features = { chat: false };
  await load();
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
