/*
 * Checks free-item promotions through the whole cart evaluation, so that their interplay with
 * regular promotions is covered too. Small builders make promotions and lines, and one helper
 * reduces the result to a short text for each line. The tables and examples fix exact amounts; the
 * property test at the end checks the limits for random carts.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { type Promotion, sanitizePromotion } from './promotion.ts';
import { evaluateCart } from './promotionEngine.ts';
import type { PromotionContext, PromotionLineInput } from './promotionLines.ts';

/**
 * By default one item is free from 3000 on, either cola or water; the fields given replace these
 * values.
 */
const make = (fields: object = {}): Promotion =>
  sanitizePromotion({
    id: 'free',
    discountType: 'FREE_ITEM',
    discountValue: 1,
    minOrderCents: 3000,
    scope: 'PRODUCT',
    productIds: ['cola', 'water'],
    ...fields,
  }) as Promotion;

const line = (productId: string, unitCents: number, quantity = 1, fields: Partial<PromotionLineInput> = {}) => ({
  productId,
  categoryId: null,
  unitCents,
  quantity,
  eligible: true,
  countsCents: unitCents * quantity,
  freeItemCandidate: true,
  ...fields,
});
const cola = (quantity = 1, unitCents = 400) => line('cola', unitCents, quantity);
/**
 * Not among the promotion's products, so it only adds to the order value.
 */
const goods = (cents: number) => line('menu', cents);
const context: PromotionContext = { now: 0, fulfillmentType: 'DINE_IN', blocked: false };

/**
 * Shows each line as "units -cents", or as an empty text when nothing is free. Without a free-item
 * status, the last two fields are undefined.
 */
const grants = (promotions: Promotion[], lines: PromotionLineInput[], given: Partial<PromotionContext> = {}) => {
  const result = evaluateCart(promotions, lines, { ...context, ...given });
  return {
    free: result.lines.map(({ freeItem }) => (freeItem ? `${freeItem.freeQuantity} -${freeItem.discountCents}` : '')),
    missing: result.freeItem?.missingCents,
    by: result.freeItem?.promotion.id,
  };
};

const two = { discountValue: 2 };
const half = { id: 'half', discountType: 'PERCENTAGE', scope: 'PRODUCT', minOrderCents: 0 };

// The order value includes the free items, and what exceeds the minimum may be given away. For
// "cheapest first" that is 2950 + 400 + 300 - 3000 = 650: the water takes 300, and the remaining
// 350 do not cover a cola at 400. The last number is what is missing for everything offered:
// without both drinks 2950 are left, so 50.
test.each<[string, object[], PromotionLineInput[], string[], number]>([
  ['the minimum is not reached', [{}], [goods(2000), cola()], ['', ''], 1000],
  ['the free item does not count towards it', [{}], [goods(2900), cola()], ['', ''], 100],
  ['reached', [{}], [goods(3000), cola()], ['', '1 -400'], 0],
  ['some units of a line', [two], [goods(3000), cola(3)], ['', '2 -800'], 0],
  ['the remaining units count', [{}], [goods(2600), cola(2)], ['', '1 -400'], 0],
  [
    'cheapest first, as far as the minimum holds',
    [two],
    [goods(2950), cola(), line('water', 300)],
    ['', '', '1 -300'],
    50,
  ],
  ['both', [two], [goods(3000), cola(), line('water', 300)], ['', '1 -400', '1 -300'], 0],
  ['the earlier line at equal prices', [{}], [goods(3000), cola(), line('water', 400)], ['', '1 -400', ''], 0],
  ['brought down to 5 Rappen', [{}], [goods(3000), cola(1, 332)], ['', '1 -330'], 0],
  ['and up to the line at most', [{}], [goods(3000), cola(1, 333)], ['', '1 -333'], 0],
  ['at most ten', [{ discountValue: 25 }], [goods(3000), cola(12, 100)], ['', '10 -1000'], 0],
  ['a line that cannot be free', [{}], [goods(3000), line('cola', 400, 1, { freeItemCandidate: false })], ['', ''], 0],
])('%s', (_, promotions, lines, free, missing) => {
  expect(grants(promotions.map(make), lines)).toMatchObject({ free, missing });
});

test('a free item replaces a smaller regular promotion only', () => {
  const lines = [goods(3000), cola(), line('water', 500)];
  const onCola = (discountValue: number) => make({ ...half, discountValue, productIds: ['cola'] });
  // Half off the cola saves 200, the free cola 400, so it gains 200 and wins.
  expect(grants([make(), onCola(50)], lines).free).toEqual(['', '1 -400', '']);
  // The two are not added up: the line loses its regular promotion entirely.
  const result = evaluateCart([make(), onCola(50)], lines, context);
  expect(result.lines[1]).toMatchObject({ promotion: null, discountCents: 0, hint: null });
  // The free unit of the line that keeps its promotion is used up: nothing is left for the water.
  expect(grants([make(), onCola(100)], lines).free).toEqual(['', '', '']);
  // Of two free units the cola uses up one without gain. The other goes to the water, as 3900 -
  // 400 - 500 still reaches 3000.
  expect(grants([make(two), onCola(100)], lines).free).toEqual(['', '', '1 -500']);
});

test('among several the larger gain applies, then the older promotion, then the smaller id', () => {
  const lines = [goods(3000), cola(), line('water', 300)];
  const onCola = { id: 'b', productIds: ['cola'] };
  // The gain decides before the id: 400 for the cola beats 300 for the water.
  expect(grants([make({ id: 'a', productIds: ['water'] }), make(onCola)], lines)).toMatchObject({
    free: ['', '1 -400', ''],
    by: 'b',
  });
  // A promotion without date ranks after every dated one, so "c" wins here despite its id.
  const dated = make({ ...onCola, id: 'c', createdAt: '2026-01-02' });
  expect(grants([make(onCola), dated], lines).by).toBe('c');
  expect(grants([dated, make({ ...onCola, createdAt: '2026-01-01' })], lines).by).toBe('b');
  // Reversed, so that the first in the list is not the one expected.
  expect(grants([make({ ...onCola, id: 'a' }), make(onCola)].reverse(), lines).by).toBe('a');
});

test('free items have their own block', () => {
  const lines = [goods(3000), cola()];
  expect(grants([make()], lines, { blocked: true })).toEqual({ free: ['', ''], missing: undefined, by: undefined });
  // An explicit false outweighs the general block; only a missing value falls back to it.
  expect(grants([make()], lines, { blocked: true, freeItemBlocked: false }).free).toEqual(['', '1 -400']);
  expect(grants([make()], lines, { freeItemBlocked: true }).free).toEqual(['', '']);
});

test('what is still paid reaches the minimum, and no more is given than offered', () => {
  const lines = fc.array(
    fc.record({
      id: fc.constantFrom('cola', 'water', 'menu'),
      cents: fc.integer({ min: 1, max: 900 }),
      quantity: fc.integer({ min: 1, max: 9 }),
    }),
    { maxLength: 12 },
  );
  // Up to 12 are offered, beyond the limit of ten, so that the limit is tested as well. Offer and
  // minimum start at 1, because with 0 the promotion gives nothing.
  fc.assert(
    fc.property(lines, fc.integer({ min: 1, max: 12 }), fc.integer({ min: 1, max: 5000 }), (cart, offered, minimum) => {
      const inputs = cart.map(({ id, cents, quantity }) => line(id, cents, quantity));
      const result = evaluateCart([make({ discountValue: offered, minOrderCents: minimum })], inputs, context);
      let given = 0;
      let paid = result.orderGrossCents;
      result.lines.forEach(({ freeItem }, position) => {
        const { unitCents, quantity } = inputs[position] as PromotionLineInput;
        if (!freeItem) return;
        given += freeItem.freeQuantity;
        // Takes off the unit price, not the discount, because the minimum is kept in unit prices.
        // One free unit of two at 333 is discounted by 335, which could bring the sum 2 below it.
        paid -= freeItem.freeQuantity * unitCents;
        expect(freeItem.freeQuantity).toBeLessThanOrEqual(quantity);
        expect(freeItem.discountCents).toBeLessThanOrEqual(unitCents * quantity);
      });
      expect(given).toBeLessThanOrEqual(Math.min(offered, 10));
      // Without a free item the cart may well be below the minimum.
      if (given) expect(paid).toBeGreaterThanOrEqual(minimum);
    }),
  );
});
