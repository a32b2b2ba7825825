import { expect } from 'vitest';
import { fail } from '../../../../demo/requests/failures.ts';
import { signIn, startPayments } from '../../../../fixtures/checkout.ts';
import { test } from '../../../../fixtures/shop.ts';
import { newPromotion } from './newPromotion.ts';

test('a promotion whose answers get lost is there once, as it was typed last', async ({ service: { shop } }) => {
  startPayments();
  await signIn(shop);
  const before = shop.promotions.length;
  const create = newPromotion();
  const promotion = { name: 'Feierabend', discountType: 'PERCENTAGE', discountValue: 10, scope: 'ALL' };
  for (const [kind, discountValue] of [
    ['POST', 10],
    ['POST', 20],
    ['DELETE', 20],
  ] as const) {
    fail(shop, { kind: 'lost', path: kind, times: 1 });
    await expect(create({ ...promotion, discountValue })).rejects.toThrow();
  }
  await create({ ...promotion, discountValue: 20 });
  expect(shop.promotions.slice(before)).toMatchObject([{ name: 'Feierabend', discountValue: 20 }]);
});
