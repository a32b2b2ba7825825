/*
 * Checks that incomplete or odd records from the service still become a readable line for the
 * owner instead of making the list fail.
 */
import { expect, test } from 'vitest';
import { listedPromotionSummary, readListedPromotions } from './listedPromotion.ts';

// The t used here gives back the key, so the numbers stand out: "10" sent as text is read as 10,
// an object or nothing becomes "?", and missing productIds count as 0.
test('the owner can read a list of promotions that tell their numbers badly or not at all', () => {
  const percentage = { id: 'p', discountType: 'PERCENTAGE', scope: 'ALL' };
  const bundle = { id: 'b', discountType: 'BUNDLE_X_FOR_Y', scope: 'PRODUCT', bundleBuy: '3' };
  const free = { id: 'f', discountType: 'FREE_ITEM', discountValue: [], productIds: 'cola', name: {} };
  const sent = [percentage, { ...percentage, discountValue: { value: 10 } }, { ...percentage, discountValue: '10' }];
  const read = readListedPromotions({ promotions: [...sent, bundle, { ...bundle, bundlePay: 2 }, free] });
  expect(
    read.map((promotion) =>
      listedPromotionSummary(
        promotion,
        () => null,
        (key) => key,
      ),
    ),
  ).toEqual([
    '-?% · promotion_scope_all',
    '-?% · promotion_scope_all',
    '-10% · promotion_scope_all',
    '3/? · promotion_scope_product (0)',
    '3/2 · promotion_scope_product (0)',
    expect.stringContaining('promotion_'),
  ]);
});
