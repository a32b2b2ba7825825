/*
 * Checks when and where a promotion holds, from the Zurich calendar up to the combined check at
 * the register. Instants are passed in as numbers, so no case depends on the clock or time zone of
 * the machine. Promotions are built through `sanitizePromotion`, so the conditions see dates as
 * full UTC texts and absent fields as null or empty, just as they do for promotions from the
 * service.
 */
import { expect, test } from 'vitest';
import { type Promotion, sanitizePromotion } from './promotion.ts';
import {
  promotionBookableAtTill,
  promotionFulfillmentAllows,
  promotionWindowMatches,
  promoValidUntilEndOfDay,
  zurichDayTime,
} from './promotionConditions.ts';

/**
 * The given fields come last and override the defaults. They must be readable: `sanitizePromotion`
 * returns null for a record it refuses, and the cast hides that from the compiler.
 */
const promotion = (fields: object): Promotion =>
  sanitizePromotion({ id: 'p', discountType: 'PERCENTAGE', discountValue: 10, scope: 'ALL', ...fields }) as Promotion;

// The first four rows stand one second either side of 01:00 UTC on a changeover Sunday: in March
// 01:59 jumps to 03:00, in October 02:59 falls back to 02:00. In the last row the offset of one
// hour moves Thursday 23:30 UTC into Friday, so the day must come from the shifted time.
test.each([
  ['2026-03-29T00:59:59Z', 0, '01:59'],
  ['2026-03-29T01:00:00Z', 0, '03:00'],
  ['2026-10-25T00:59:59Z', 0, '02:59'],
  ['2026-10-25T01:00:00Z', 0, '02:00'],
  ['2026-12-31T23:30:00Z', 5, '00:30'],
])('%s is day %i, %s in Zurich', (instant, day, hhmm) => {
  expect(zurichDayTime(Date.parse(instant))).toEqual({ day, hhmm });
});

test('a day ends at midnight in Zurich', () => {
  // Noon UTC plus 12 hours less 1 ms is 23:59:59.999 UTC; summer time takes off two hours, winter
  // time in the next case one.
  expect(promoValidUntilEndOfDay('2026-07-31')).toBe(Date.parse('2026-07-31T21:59:59.999Z'));
  expect(promoValidUntilEndOfDay('2026-12-31')).toBe(Date.parse('2026-12-31T22:59:59.999Z'));
  expect(promoValidUntilEndOfDay('bald')).toBeNull();
});

// Friday 31 July 2026, summer time.
test.each<[string, object, string, boolean]>([
  ['a date holds until its day ends', { validUntil: '2026-07-31' }, '2026-07-31T23:59:59+02:00', true],
  ['and not longer', { validUntil: '2026-07-31' }, '2026-08-01T00:00:00+02:00', false],
  ['an instant holds until itself', { validUntil: '2026-07-31T00:00:01Z' }, '2026-07-31T00:00:01Z', true],
  ['and not longer', { validUntil: '2026-07-31T00:00:01Z' }, '2026-07-31T00:00:01.001Z', false],
  ['a first date begins at 00:00 UTC', { validFrom: '2026-07-31' }, '2026-07-31T01:59:59+02:00', false],
  ['a first date begins at 00:00 UTC', { validFrom: '2026-07-31' }, '2026-07-31T02:00:00+02:00', true],
  ['a window has its start', { startTime: '17:00', endTime: '19:00' }, '2026-07-31T17:00:00+02:00', true],
  ['a window excludes its end', { startTime: '17:00', endTime: '19:00' }, '2026-07-31T19:00:00+02:00', false],
  ['over midnight, before it', { startTime: '22:00', endTime: '02:00' }, '2026-07-31T23:30:00+02:00', true],
  ['over midnight, after it', { startTime: '22:00', endTime: '02:00' }, '2026-07-31T01:59:00+02:00', true],
  ['over midnight, at its end', { startTime: '22:00', endTime: '02:00' }, '2026-07-31T02:00:00+02:00', false],
  ['over midnight, before its start', { startTime: '22:00', endTime: '02:00' }, '2026-07-31T21:59:00+02:00', false],
  ['equal times are no window', { startTime: '12:00', endTime: '12:00' }, '2026-07-31T03:00:00+02:00', true],
  ['one time is no window', { startTime: '12:00' }, '2026-07-31T03:00:00+02:00', true],
  [
    'Friday night is Friday',
    { weekdays: [5], startTime: '22:00', endTime: '02:00' },
    '2026-07-31T00:30:00+02:00',
    true,
  ],
  [
    'Saturday after midnight is not',
    { weekdays: [5], startTime: '22:00', endTime: '02:00' },
    '2026-08-01T00:30:00+02:00',
    false,
  ],
])('%s: %j at %s', (_, fields, instant, expected) => {
  // A bare date becomes 00:00 UTC, which `validUntil` stretches to the end of the Zurich day,
  // while `validFrom` takes it literally and so begins at 02:00 in summer.
  expect(promotionWindowMatches(promotion(fields), Date.parse(instant))).toBe(expected);
});

test('channels limit the fulfilment types only when they name some', () => {
  // WEB is not a fulfilment type, so no limit is left and even a cart without a type passes.
  expect(promotionFulfillmentAllows(promotion({ channels: ['POS', 'WEB'] }), null)).toBe(true);
  expect(promotionFulfillmentAllows(promotion({ channels: ['POS', 'PICKUP'] }), 'pickup')).toBe(true);
  expect(promotionFulfillmentAllows(promotion({ channels: ['POS', 'PICKUP'] }), 'DINE_IN')).toBe(false);
  expect(promotionFulfillmentAllows(promotion({ channels: ['POS', 'PICKUP'] }), null)).toBe(false);
});

test('a promotion is bookable with all conditions met', () => {
  const cart = { now: 0, fulfillmentType: 'PICKUP', orderGrossCents: 3000 };
  expect(promotionBookableAtTill(promotion({ minOrderCents: 3000 }), cart)).toBe(true);
  expect(promotionBookableAtTill(promotion({ minOrderCents: 3001 }), cart)).toBe(false);
  // An empty list lacks POS and so shuts the register out, whereas null would admit every channel.
  expect(promotionBookableAtTill(promotion({ channels: [] }), cart)).toBe(false);
  expect(promotionBookableAtTill(promotion({ channels: ['POS', 'DINE_IN'] }), cart)).toBe(false);
  expect(promotionBookableAtTill(null, cart)).toBe(false);
});
