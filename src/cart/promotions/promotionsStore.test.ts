import { afterEach, expect, vi } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { setServiceAddress } from '../../platform/serviceAddress.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { promotionClock } from './promotionClock.ts';
import { usePromotionsStore } from './promotionsStore.ts';

const { load, reset } = usePromotionsStore.getState();
const state = () => {
  const { promotions, loaded, loadedAt } = usePromotionsStore.getState();
  return [promotions.length, loaded, loadedAt];
};
const systemNow = promotionClock.now;
afterEach(() => {
  promotionClock.now = systemNow;
  vi.restoreAllMocks();
});

test('the list is replaced by an answer only', async ({ service }) => {
  promotionClock.now = () => 5000;
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});

  // Not signed in yet.
  expect(await load()).toBe(false);
  expect(state()).toEqual([0, true, 0]);
  expect(warn).toHaveBeenCalledWith(
    '[Aktionen] Abruf fehlgeschlagen — zuletzt geladene Liste bleibt:',
    expect.any(String),
  );

  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const first = load();
  expect(load({ timeoutMs: 1 })).toBe(first);
  expect(await first).toBe(true);
  expect(state()).toEqual([service.shop.promotions.length, true, 5000]);

  service.shop.promotions.pop();
  expect(await load()).toBe(true);
  expect(state()).toEqual([service.shop.promotions.length, true, 5000]);

  promotionClock.now = () => 9000;
  setServiceAddress('http://127.0.0.1:9');
  expect(await load()).toBe(false);
  expect(state()).toEqual([service.shop.promotions.length, true, 5000]);

  // A service that knows no promotions answers 404.
  setServiceAddress(`${service.url}/demo`);
  expect(await load()).toBe(true);
  expect(state()).toEqual([0, true, 9000]);
  reset();
  expect(state()).toEqual([0, false, 0]);
});
