/*
 * Pins how typed text and menu fields become the parts of an order line: prices and their notes,
 * quantities, courses, service details and the buyer's age. The functions are called directly with
 * plain values and share no state, so the tests do not depend on their order. Tables hold the
 * cases where one input gives one result, and `product` fills in whatever a case leaves out.
 */
import { expect, test } from 'vitest';
import type { MenuProduct } from './catalogue.ts';
import {
  ageToConfirm,
  applyOpenPrice,
  courseJoinsLine,
  type LineSelection,
  missingRequiredServiceField,
  normalizeCourse,
  parseMeasuredQuantity,
  parseOpenPriceAmount,
  requiredAgeOf,
  selectionSignature,
  serviceFieldsNote,
  serviceFieldsOf,
  toggleCourse,
  validateOpenPriceInput,
} from './productEntry.ts';

const product = (fields: Partial<MenuProduct> = {}): MenuProduct => ({
  id: 'p',
  name: 'P',
  basePriceCents: 0,
  ...fields,
});

// Up to six digits may stand before the separator and two after it. "12,5" pads its "5" to "50"
// and gives 1200 + 50. "." fits the pattern but has no digit on either side, so it is invalid and
// not zero.
test.each([
  ['12.50', 1250],
  ['12,5', 1250],
  ['12.', 1200],
  [',5', 50],
  [' 7 ', 700],
  ['999999.99', 99999999],
  ['0.00', 'zero'],
  ['000', 'zero'],
  ['', 'required'],
  ['  ', 'required'],
  ['.', 'invalid'],
  ['-3', 'invalid'],
  ['1.234', 'invalid'],
  ["1'000", 'invalid'],
  ['1 0', 'invalid'],
  ['1234567', 'invalid'],
])('the typed price "%s" reads as %s', (text, expected) => {
  expect(parseOpenPriceAmount(text)).toEqual(typeof expected === 'number' ? { cents: expected } : { error: expected });
});

test('the note of a typed price loses its blanks and what is beyond 60 characters', () => {
  expect(validateOpenPriceInput('1', '  ')).toEqual({ ok: true, cents: 100, note: undefined });
  expect(validateOpenPriceInput('1', ' a   b ')).toMatchObject({ note: 'a b' });
  // The cut at 60 characters keeps 59 x and the blank, which the second trim then removes.
  expect(validateOpenPriceInput('1', `${'x'.repeat(59)} yyyy`)).toMatchObject({ note: 'x'.repeat(59) });
  expect(validateOpenPriceInput('x', 'a')).toEqual({ ok: false, error: 'invalid' });
});

test('a typed price holds for the product and each of its variants', () => {
  const [small, large] = [
    { id: 's', name: 'S', priceCents: 100 },
    { id: 'l', name: 'L', priceCents: 200 },
  ];
  // `large` is missing from the product's variants on purpose: the result must then be a priced
  // copy of the variant passed in. `posPriceCents` has to go, or 50 would stand beside the typed
  // 990.
  const priced = applyOpenPrice(product({ posPriceCents: 50, variants: [small] }), 990, large);
  expect(priced).toEqual({
    product: product({ basePriceCents: 990, variants: [{ ...small, priceCents: 990 }] }),
    variant: { ...large, priceCents: 990 },
  });
  expect(applyOpenPrice(product(), 990)).toEqual({ product: product({ basePriceCents: 990 }) });
});

// Rounding to thousandths comes before the range check: 9999.9996 becomes 10000 and reaches the
// limit, 0.0004 becomes 0.
test.each([
  ['0,43', 0.43],
  ['1.5kg', 1.5],
  ['0.12349', 0.123],
  ['9999.9994', 9999.999],
  ['9999.9996', undefined],
  ['0.0004', undefined],
  ['-1', undefined],
  ['kg', undefined],
  ['', undefined],
])('the typed quantity "%s" reads as %s', (text, expected) => {
  expect(parseMeasuredQuantity(text)).toBe(expected);
});

test('courses', () => {
  expect(['2', 4, 0, -1, 1.5, '', 'a', null].map(normalizeCourse)).toEqual([2, 4, ...Array(6).fill(undefined)]);
  expect([toggleCourse(2, 2), toggleCourse(undefined, 3), toggleCourse(1, '2')]).toEqual([undefined, 3, 2]);
  // The line's course comes first, the new one second, and the rule is not symmetric: no course
  // joins course 2, but course 2 does not join a line without one.
  expect([courseJoinsLine(2, undefined), courseJoinsLine(2, '2')]).toEqual([true, true]);
  expect([courseJoinsLine(undefined, 2), courseJoinsLine(1, 2)]).toEqual([false, false]);
});

test('a selection reads the same whatever the order in which it was made', () => {
  const choices = [
    { optionName: 'x', priceCents: 1 },
    { optionName: 'y', priceCents: 0 },
  ];
  const selection: LineSelection = {
    addonIds: ['a', 'b'],
    options: [
      { groupId: 'g', choices },
      { groupId: 'h', choices: [] },
    ],
    quantity: 1,
    note: '',
    discountType: 'PERCENTAGE',
    discountInput: '',
    serialInput: '',
    serviceValues: { f1: '1', f2: '2' },
  };
  // Besides the order, this swaps a missing variant for null and an empty serial for a blank one,
  // which must read the same too.
  const reordered = {
    ...selection,
    variantId: null,
    addonIds: ['b', 'a'],
    options: [
      { groupId: 'h', choices: [] },
      { groupId: 'g', choices: choices.toReversed() },
    ],
    serialInput: ' ',
    serviceValues: { f2: '2', f1: '1' },
  };
  expect(selectionSignature(reordered)).toBe(selectionSignature(selection));
  expect(selectionSignature({ ...selection, quantity: 2 })).not.toBe(selectionSignature(selection));
});

test('service details are read as far as they have a label', () => {
  const fields = serviceFieldsOf(
    product({
      serviceFields: [
        { label: ' ' },
        null,
        { label: ' Farbe ', type: 'select', options: [' rot ', ' ', 5], required: true },
        { key: ' l ', label: 'Länge', type: 'slider', required: 'yes' },
      ],
    }),
  );
  // Keys are numbered after entries without a label are dropped, so "Farbe", third in the list,
  // gets f1. An unknown type falls back to text, and only a literal true makes a field required.
  expect(fields).toEqual([
    { key: 'f1', label: 'Farbe', type: 'select', options: ['rot', '5'], required: true },
    { key: 'l', label: 'Länge', type: 'text', required: false },
  ]);
  expect(missingRequiredServiceField(fields, { f1: '  ' })?.label).toBe('Farbe');
  expect(serviceFieldsNote(fields, { f1: ' rot ', l: '12' })).toBe('Farbe: rot · Länge: 12');
});

// `ageRestricted` counts only when `requiredAge` is no finite number, so an explicit 0 wins over
// the default of 18.
test.each<[Partial<MenuProduct>, number]>([
  [{ requiredAge: 16 }, 16],
  [{ requiredAge: 17.6 }, 18],
  [{ requiredAge: 0, ageRestricted: true }, 0],
  [{ ageRestricted: true }, 18],
  [{ requiredAge: -3 }, 0],
  [{}, 0],
])('%j asks for the age %i', (fields, age) => {
  expect(requiredAgeOf(product(fields))).toBe(age);
  expect(ageToConfirm(product(fields), 17)).toBe(age > 17 ? age : 0);
});
