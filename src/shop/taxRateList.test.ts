/*
 * Follows one sequence of requests for tax rates against the fixture's service, where each step
 * builds on the stored list and the throttle time that the step before left behind. The steps
 * therefore can't be reordered or split without preparing that state anew.
 */
import { afterEach, expect, vi } from 'vitest';
import { test } from '../../fixtures/shop.ts';
import { storage } from '../platform/storage.ts';
import { useAuthStore } from '../session/authStore.ts';
import { readCachedTaxRates, refreshTaxRates, TAX_RATES_CACHE_KEY } from './taxRateList.ts';

afterEach(() => {
  vi.restoreAllMocks();
});

test('the stored rates stand in for the service', async ({ service: { shop } }) => {
  // The failing request further down logs a warning, which would clutter the test output.
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  expect(await readCachedTaxRates()).toBeNull();
  expect(await refreshTaxRates()).toHaveLength(2);

  // Ten seconds long the stored rates do.
  shop.taxRates.pop();
  // The service now has one rate, so two can only come from storage.
  expect(await refreshTaxRates()).toHaveLength(2);
  // Not awaited, so that the next call without force meets a running request. It then gets the one
  // new rate instead of the two stored ones.
  const forced = refreshTaxRates({ force: true });
  expect(await Promise.all([refreshTaxRates(), forced])).toEqual([await forced, await forced]);
  expect(await forced).toHaveLength(1);

  // Neither an empty list nor a failure takes them away.
  shop.taxRates = [];
  expect(await refreshTaxRates({ force: true })).toBeNull();
  // Without sessions the request itself fails, while the step before got an answer with an empty
  // list.
  shop.sessions = {};
  expect(await refreshTaxRates({ force: true })).toBeNull();
  expect(await readCachedTaxRates()).toHaveLength(1);

  // Broken JSON in storage reads as no list and does not throw.
  await storage.set(TAX_RATES_CACHE_KEY, '{');
  expect(await readCachedTaxRates()).toBeNull();
});
