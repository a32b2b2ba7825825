/*
 * Checks how promotion records from the service are read: a usable one comes out with normalised
 * fields and without a warning, an unusable one as null with exactly one warning that tells the
 * reason. The cases of both tables are mostly valid records with one thing changed. At the end
 * whole lists are read, which lose their unusable records and keep the others.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { sanitizePromotion, sanitizePromotionList } from './promotion.ts';

/**
 * The plainest valid record, on which the others are built. Its discountValue of 10 is therefore
 * also in the bundle and the special price, where it has to come out as 0.
 */
const base = { id: 'p1', name: 'Apéro', discountType: 'PERCENTAGE', discountValue: 10, scope: 'ALL' };
const freeItem = {
  ...base,
  discountType: 'FREE_ITEM',
  discountValue: 1,
  minOrderCents: 3000,
  scope: 'PRODUCT',
  productIds: ['cola'],
};
const bundle = { ...base, discountType: 'BUNDLE_X_FOR_Y', bundleBuy: 3, bundlePay: 2 };
const special = { ...base, discountType: 'SPECIAL_PRICE', specialPriceCents: 0 };

/**
 * Collects what goes to console.warn; emptied before each test, since all tests here share it.
 */
let warned: string[];
beforeEach(() => {
  warned = [];
  vi.spyOn(console, 'warn').mockImplementation((text) => void warned.push(text));
});
// Gives console.warn back, as the spy would otherwise outlast the test.
afterEach(() => vi.restoreAllMocks());

// Only the fields named in a case are compared. Times come out as hours and minutes with two
// digits, so " 7:05 " is 07:05 and seconds are cut. Dates come out as instants in UTC, so 02:00 at
// +02:00 is 00:00. Absent channels are null, but an empty list stays empty.
test.each<[string, object, object]>([
  [
    'a percentage with nothing else',
    { ...base, badgeText: '', createdAt: 'gestern' },
    {
      specialPriceCents: null,
      bundleBuy: null,
      bundlePay: null,
      minOrderCents: 0,
      badgeText: null,
      channels: null,
      weekdays: [],
      categoryIds: [],
      productIds: [],
      startTime: null,
      validUntil: null,
      createdAt: null,
    },
  ],
  ['100 percent', { ...base, discountValue: 100 }, { discountValue: 100 }],
  [
    'an amount with a fraction',
    { ...base, discountType: 'FIXED_AMOUNT', discountValue: 150.5 },
    { discountValue: 150.5 },
  ],
  ['a special price of 0', special, { specialPriceCents: 0, discountValue: 0 }],
  ['a bundle', bundle, { bundleBuy: 3, bundlePay: 2, discountValue: 0 }],
  ['a free item', freeItem, { discountValue: 1, minOrderCents: 3000, productIds: ['cola'] }],
  [
    'times in other forms',
    { ...base, startTime: ' 7:05 ', endTime: '17:30:59.123' },
    { startTime: '07:05', endTime: '17:30' },
  ],
  ['a bare date', { ...base, validUntil: '2026-05-31' }, { validUntil: '2026-05-31T00:00:00.000Z' }],
  [
    'an instant in another zone',
    { ...base, validFrom: '2026-05-31T02:00:00+02:00' },
    { validFrom: '2026-05-31T00:00:00.000Z' },
  ],
  ['an instant in milliseconds', { ...base, validFrom: 0 }, { validFrom: '1970-01-01T00:00:00.000Z' }],
  ['mixed channels', { ...base, channels: ['POS', 5, ''] }, { channels: ['POS'] }],
  ['no channel', { ...base, channels: [] }, { channels: [] }],
])('takes %s', (_, record, expected) => {
  expect(sanitizePromotion(record)).toMatchObject(expected);
  expect(warned).toEqual([]);
});

// The second entry is a part of the expected warning. Many values lie just past a limit: a bundle
// of 3 for 3 or 3 for 0 is refused where 3 for 2 is taken, and weekday 7 where 0 to 6 are the
// days. Numbers sent as text are not converted, unlike in the owner's list.
test.each<[unknown, string]>([
  [null, '(ohne Id) wird nicht übernommen — keine Aktions-Zeile'],
  [{ ...base, id: '' }, '(ohne Id) wird nicht übernommen — ohne Id'],
  [{ ...base, discountType: 'HALF' }, 'p1 wird nicht übernommen — unbekannte Art "HALF"'],
  [{ ...base, scope: undefined }, 'unbekannter Bereich undefined'],
  [{ ...base, discountValue: 0 }, 'Prozentwert unbrauchbar (0)'],
  [{ ...base, discountValue: 100.5 }, 'Prozentwert unbrauchbar (100.5)'],
  [{ ...base, discountValue: '10' }, 'Prozentwert unbrauchbar ("10")'],
  [{ ...base, discountType: 'FIXED_AMOUNT', discountValue: -5 }, 'Betrag unbrauchbar (-5)'],
  [{ ...special, specialPriceCents: 12.5 }, 'Sonderpreis unbrauchbar (12.5)'],
  [{ ...special, specialPriceCents: -1 }, 'Sonderpreis unbrauchbar (-1)'],
  [{ ...freeItem, discountValue: 1.5 }, 'Gratis-Stückzahl unbrauchbar (1.5)'],
  [{ ...freeItem, minOrderCents: 0 }, 'Gratis-Aktion ohne Bestellwert (0)'],
  [{ ...freeItem, scope: 'CATEGORY' }, 'Gratis-Aktion ohne Gratis-Produkt ("CATEGORY")'],
  [{ ...freeItem, productIds: [''] }, 'Gratis-Aktion ohne Gratis-Produkt ("PRODUCT")'],
  [{ ...bundle, bundlePay: 3 }, '«X für Y» unbrauchbar (3 für 3)'],
  [{ ...bundle, bundlePay: 0 }, '«X für Y» unbrauchbar (3 für 0)'],
  [{ ...bundle, bundleBuy: 1, bundlePay: 0 }, '«X für Y» unbrauchbar (1 für 0)'],
  [{ ...base, validUntil: 'bald' }, '«gültig von / bis» unlesbar (undefined / "bald")'],
  [{ ...base, startTime: '24:00', endTime: null }, 'Uhrzeit unlesbar ("24:00" – null)'],
  [{ ...base, startTime: 7.05 }, 'Uhrzeit unlesbar (7.05 – undefined)'],
  [{ ...base, weekdays: [1, 7] }, 'Wochentage unlesbar ([1,7])'],
  [{ ...base, weekdays: [1, '2'] }, 'Wochentage unlesbar ([1,"2"])'],
  [{ ...base, minOrderCents: '500' }, 'Mindestbestellwert unbrauchbar ("500")'],
])('drops %j', (record, reason) => {
  expect(sanitizePromotion(record)).toBeNull();
  expect(warned).toEqual([expect.stringMatching(/^\[Aktionen\] Aktion /)]);
  expect(warned[0]).toContain(reason);
});

test('reads a list in both forms, without the records that are no use', () => {
  // The empty scope makes the middle record unusable, so p1 and p2 must remain, in this order.
  const list = [base, { ...base, scope: '' }, { ...base, id: 'p2' }];
  for (const body of [list, { promotions: list }])
    expect(sanitizePromotionList(body)?.map(({ id }) => id)).toEqual(['p1', 'p2']);
  // A body without a list gives null and not an empty list, so a caller can tell the two apart.
  for (const body of [{}, null, undefined, 'x', { promotions: {} }]) expect(sanitizePromotionList(body)).toBeNull();
});
