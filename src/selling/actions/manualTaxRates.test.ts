import { expect } from 'vitest';
import { test } from '../../../fixtures/shop.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { fetchOfferedTaxRates } from './manualTaxRates.ts';

test('an amount without a product is taxed also when the service writes its rates as texts, or none', async ({
  service: { shop },
}) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  shop.taxRates = [...shop.taxRates.map((each) => ({ ...each, rate: String(each.rate) })), null] as never;
  const { rates, chosen } = await fetchOfferedTaxRates();
  expect([rates.map(({ rate }) => rate), chosen?.rate]).toEqual([[8.1, 2.6], 8.1]);
  // What is known already goes on being offered.
  shop.taxRates = [];
  await expect(fetchOfferedTaxRates()).rejects.toThrow();
});
