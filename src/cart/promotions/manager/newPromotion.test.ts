/*
 * Sends one form several times to the demo shop's service while answers go missing, and checks
 * that exactly one promotion is left, with the value sent last.
 */
import { expect } from 'vitest';
import { fail } from '../../../../demo/requests/failures.ts';
import { HABITS } from '../../../../demo/requests/habits.ts';
import { signIn, startPayments } from '../../../../fixtures/checkout.ts';
import { test } from '../../../../fixtures/shop.ts';
import { newPromotion } from './newPromotion.ts';

test.for(HABITS.knownKey)(
  'a promotion whose answers get lost is there once, as it was typed last, where a known key %s',
  async (knownKey, { service: { shop } }) => {
    shop.habits.knownKey = knownKey;
    startPayments();
    await signIn(shop);
    const before = shop.promotions.length;
    const create = newPromotion();
    let isDone = false;
    const promotion = { name: 'Feierabend', discountType: 'PERCENTAGE', discountValue: 10, scope: 'ALL' };
    for (const [kind, discountValue] of [
      ['POST', 10],
      ['POST', 20],
      ['DELETE', 20],
    ] as const) {
      fail(shop, { kind: 'lost', path: kind, times: 1 });
      isDone ||= await create({ ...promotion, discountValue }).then(
        () => true,
        () => false,
      );
    }
    // Needed only if each attempt in the loop failed; once one has succeeded, the form is not sent
    // again.
    if (!isDone) await create({ ...promotion, discountValue: 20 });
    // toMatchObject also compares the length of a list, so a duplicate or a leftover with 10
    // percent fails.
    expect(shop.promotions.slice(before)).toMatchObject([{ name: 'Feierabend', discountValue: 20 }]);
  },
);
