/*
 * Checks what a promotion takes off a single line, then which promotion each line of a cart gets
 * or is told about. The amounts come first because the choice between promotions compares them.
 * The random test ties `lineDiscountCents` to the item discount that later carries the promotion,
 * so the two cannot drift apart unnoticed. The cart cases run `evaluateCart` whole and compare one
 * short text per line.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { itemDiscountOffCents } from '../lines/linePrices.ts';
import { type Promotion, sanitizePromotion } from './promotion.ts';
import {
  evaluateCart,
  lineDiscountCents,
  promotionInReachForLine,
  promotionToItemDiscount,
} from './promotionEngine.ts';
import type { PromotionContext, PromotionLineInput } from './promotionLines.ts';

const make = (fields: object): Promotion =>
  sanitizePromotion({ id: 'p', discountType: 'PERCENTAGE', discountValue: 10, scope: 'ALL', ...fields }) as Promotion;
/**
 * The id contains the value, so an expected text such as `off150 -150` shows which of several
 * fixed discounts won.
 */
const fixed = (discountValue: number) =>
  make({ id: `off${discountValue}`, discountType: 'FIXED_AMOUNT', discountValue });
const special = (specialPriceCents: number) => make({ discountType: 'SPECIAL_PRICE', specialPriceCents });
const threeForTwo = make({ id: '3/2', discountType: 'BUNDLE_X_FOR_Y', bundleBuy: 3, bundlePay: 2 });

/**
 * `countsCents` is worked out from the arguments, not from `fields`; a case that overrides the
 * price or quantity there must set it as well.
 */
const line = (unitCents: number, quantity = 1, fields: Partial<PromotionLineInput> = {}): PromotionLineInput => ({
  productId: 'coffee',
  categoryId: 'drinks',
  unitCents,
  quantity,
  eligible: true,
  countsCents: unitCents * quantity,
  ...fields,
});
/**
 * Time 0 is the start of 1970, which is why an end in December 1969 is already over. DINE_IN makes
 * a promotion limited to PICKUP unavailable by default.
 */
const context: PromotionContext = { now: 0, fulfillmentType: 'DINE_IN', blocked: false };

// Each row gives promotion, unit price, quantity and expected discount. 10 % of 333 is 33.3 and
// becomes 35, while 5 % of 42 is 2.1 and becomes 0. A fixed 200 stops at a line of 150. A special
// price above the normal one takes nothing off instead of raising the price. Seven units at three
// for two hold two full bundles, so 2 × 400 = 800.
test.each<[Promotion, number, number, number]>([
  [make({}), 450, 3, 135],
  [make({}), 333, 1, 35],
  [make({ discountValue: 15 }), 990, 1, 150],
  [make({ discountValue: 5 }), 42, 1, 0],
  [make({ discountValue: 0.5 }), 10000, 1, 100],
  [fixed(200), 150, 1, 150],
  [fixed(200), 450, 2, 200],
  [special(500), 650, 3, 450],
  [special(500), 480, 1, 0],
  [special(499), 652, 1, 155],
  [threeForTwo, 400, 7, 800],
  [threeForTwo, 400, 2, 0],
  [make({}), Number.NaN, 1, 0],
  [make({}), -450, 1, 0],
])('%o takes off %i × %i: %i', (promotion, unitCents, quantity, expected) => {
  expect(lineDiscountCents(promotion, unitCents, quantity)).toBe(expected);
});

test('the item discount takes off what the engine found, in 5 Rappen and at most the line', () => {
  const promotion = fc.oneof(
    fc.double({ min: 0.1, max: 100, noNaN: true }).map((discountValue) => make({ discountValue })),
    fc.double({ min: 0.1, max: 20_000, noNaN: true }).map(fixed),
    fc.nat(10_000).map(special),
    fc
      .tuple(fc.integer({ min: 1, max: 5 }), fc.integer({ min: 1, max: 5 }))
      .map(([pay, more]) => make({ discountType: 'BUNDLE_X_FOR_Y', bundleBuy: pay + more, bundlePay: pay })),
  );
  // Bundles are drawn as `pay` plus at least one more, because `sanitizePromotion` refuses a
  // bundle that does not buy more than it pays. Price and quantity may be 0, which covers the
  // empty line.
  fc.assert(
    fc.property(promotion, fc.nat(10_000), fc.nat(30), (applied, unitCents, quantity) => {
      const amount = unitCents * quantity;
      const off = lineDiscountCents(applied, unitCents, quantity);
      // Special prices and bundles are carried as an amount already rounded, percentages and fixed
      // amounts with their original value; both must come out the same when the discount is worked
      // out again.
      expect(itemDiscountOffCents(amount, promotionToItemDiscount(applied, unitCents, quantity))).toBe(off);
      // A discount on the whole line need not be a multiple of 5: a line of 42 may lose all 42.
      expect(off === amount || (off % 5 === 0 && off >= 0 && off < amount)).toBe(true);
    }),
  );
});

/**
 * Shows a line as `id -cents` when it takes a promotion, as `id? reason missing` when it only gets
 * a hint, and as an empty text otherwise.
 */
const evaluate = (promotions: Promotion[], lines: PromotionLineInput[], given: Partial<PromotionContext> = {}) =>
  evaluateCart(promotions, lines, { ...context, ...given }).lines.map(({ promotion, discountCents, hint }) =>
    promotion
      ? `${promotion.id} -${discountCents}`
      : hint
        ? `${hint.promotion.id}? ${hint.reason} ${hint.missingCents}`
        : '',
  );

// At 1000, 15 % and a fixed 150 tie, and the earlier one stays because only a larger discount
// replaces it. In the pending case 5 % of 42 rounds to nothing, so the line hints at the 50 %
// promotion, which lacks 100 − 42 = 58. A blocked cart, a promotion without POS and one that is
// over give no hint either, since they drop out before the split into applicable and pending.
test.each<[string, Promotion[], PromotionLineInput[], Partial<PromotionContext>, string[]]>([
  ['the largest discount wins', [fixed(100), fixed(150), make({})], [line(1000)], {}, ['off150 -150']],
  ['among equals the first', [make({ id: 'a', discountValue: 15 }), fixed(150)], [line(1000)], {}, ['a -150']],
  [
    'a line that is not eligible only counts',
    [make({ minOrderCents: 1500 })],
    [line(1000), line(500, 1, { eligible: false })],
    {},
    ['p -100', ''],
  ],
  [
    'scopes',
    [
      make({ id: 'c', scope: 'CATEGORY', categoryIds: ['drinks'] }),
      make({ id: 'x', scope: 'PRODUCT', productIds: ['bread'], discountValue: 50 }),
    ],
    [
      line(1000),
      line(1000, 1, { productId: 'bread', categoryId: null }),
      line(1000, 1, { productId: null, categoryId: null }),
    ],
    {},
    ['c -100', 'x -500', ''],
  ],
  ['a minimum order that is not reached', [make({ minOrderCents: 3000 })], [line(1000)], {}, ['p? min_order 2000']],
  [
    'another fulfilment type comes before the minimum',
    [make({ channels: ['POS', 'PICKUP'], minOrderCents: 3000 })],
    [line(1000)],
    {},
    ['p? fulfillment 0'],
  ],
  [
    'a pending promotion shows when the applicable one gives nothing',
    [make({ id: 'small', discountValue: 5 }), make({ id: 'big', discountValue: 50, minOrderCents: 100 })],
    [line(42)],
    {},
    ['big? min_order 58'],
  ],
  ['an incomplete bundle', [threeForTwo], [line(400, 2)], {}, ['3/2? bundle 0']],
  [
    'a measured line takes neither bundle nor special price',
    [threeForTwo, special(1)],
    [line(400, 1, { measured: true })],
    {},
    [''],
  ],
  ['a measured line takes a percentage', [make({})], [line(400, 1, { measured: true })], {}, ['p -40']],
  ['blocked', [make({}), threeForTwo], [line(400)], { blocked: true }, ['']],
  ['not for the register', [make({ channels: ['WEB'] })], [line(400)], {}, ['']],
  ['over', [make({ validUntil: '1969-12-30' })], [line(400)], {}, ['']],
])('%s', (_, promotions, lines, given, expected) => {
  expect(evaluate(promotions, lines, given)).toEqual(expected);
});

test('a promotion is in reach when more in the cart would bring it', () => {
  const inReach = (promotion: Promotion, given: Partial<PromotionContext> = {}) =>
    promotionInReachForLine([promotion], line(400), { ...context, ...given });
  // One unit is judged as if the bundle of three were complete, which would take off 400.
  expect(inReach(threeForTwo)).toBe(true);
  expect(inReach(make({ minOrderCents: 5000 }))).toBe(true);
  expect(inReach(make({}), { blocked: true })).toBe(false);
  // More items cannot change the fulfilment type, so this one is out of reach, unlike the unmet
  // minimum above.
  expect(inReach(make({ channels: ['POS', 'PICKUP'] }))).toBe(false);
  // The special price equals the unit price, so no quantity would bring a discount.
  expect(inReach(special(400))).toBe(false);
});
