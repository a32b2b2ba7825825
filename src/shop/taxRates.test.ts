/*
 * Pins how tax rates from outside are cleaned, how one of them is chosen, and which tax fields a
 * line is booked with. Most lists are passed in raw, because the functions under test have to cope
 * with any shape. The expected German name of the fallback rate relies on the language that the
 * store starts with.
 */
import { expect, test } from 'vitest';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { freeItemTaxFields, normalizeTaxRates, pickTaxRate, resolveStandardTaxRate } from './taxRates.ts';

const { t } = useLanguageStore.getState();
/**
 * The percent is unknown and the fields are open, so that a case can build a broken record; later
 * fields override the name.
 */
const rate = (id: string, percent: unknown, fields: object = {}) => ({ id, name: id, rate: percent, ...fields });

// Results read "name percent", highest percent first and then by name. Records without id count as
// the same when percent and name agree, so of two "Z" at 2.6 one stays. 100 is still in range,
// 100.5 is not, and a name that is no text becomes empty, which leaves " 8.1".
test.each<[string, unknown, string[]]>([
  ['repeated ids', [rate('a', 8.1), rate('b', 2.6), rate('c', 3.8), rate('a', 8.1)], ['a 8.1', 'c 3.8', 'b 2.6']],
  [
    'rates without id',
    [rate('', 2.6, { name: 'Z' }), rate('', 2.6, { name: 'Z' }), rate('', 2.6, { name: 'A' })],
    ['A 2.6', 'Z 2.6'],
  ],
  [
    'rates out of range',
    [rate('a', 100), rate('b', 100.5), rate('c', -1), rate('d', 'x'), rate('e', undefined)],
    ['a 100'],
  ],
  ['numbers as text', [rate('a', '2.6')], ['a 2.6']],
  ['inactive and broken records', [rate('a', 8.1, { isActive: false }), null, 'x', rate('b', 0)], ['b 0']],
  ['a name that is no text', [rate('a', 8.1, { name: { de: 'Normal' } })], [' 8.1']],
  ['no list', { rates: [] }, []],
])('%s', (_, list, expected) => {
  expect(normalizeTaxRates(list).map(({ name, rate }) => `${name} ${rate}`)).toEqual(expected);
});

// The id outranks the percent: "c" is found although 8.1 belongs to "a". An empty id matches
// nothing, so 8.1 decides. Both "b" and "c" have 2.6, and the first in the sorted list wins. For
// the unknown 3.8 the default "b" is offered, not the first rate "a".
test('a wanted rate is found by id, then by percent; else the default is offered', () => {
  const rates = normalizeTaxRates([rate('a', 8.1), rate('b', 2.6, { isDefault: true }), rate('c', 2.6)]);
  expect(pickTaxRate(rates, { id: 'c', rate: 8.1 })?.id).toBe('c');
  expect(pickTaxRate(rates, { id: '', rate: 8.1 })?.id).toBe('a');
  expect(pickTaxRate(rates, { id: 'x', rate: 2.6 })?.id).toBe('b');
  expect(pickTaxRate(rates, { id: 'x', rate: 3.8 })?.id).toBe('b');
  expect(pickTaxRate([], { id: 'a', rate: 8.1 })).toBeNull();
});

const here = { locationId: 'here' };
// One rate of another location is enough to reject a list, once the own id is trimmed. With an
// empty own id nothing can be compared and the list is used. A default wins even over a higher
// rate, here 2.6 over 8.1.
test.each<[string, unknown, string, object]>([
  [
    'no list',
    null,
    'here',
    { source: 'fallback', taxRate: { id: '', name: 'Normalsatz', rate: 8.1, isDefault: true } },
  ],
  ['a list of another location', [rate('a', 3.8, { locationId: 'there' })], ' here ', { source: 'fallback' }],
  ['a list without own location', [rate('a', 3.8, { locationId: 'there' })], '', { source: 'location_highest' }],
  [
    'a default',
    [rate('a', 8.1, here), rate('b', 2.6, { ...here, isDefault: true })],
    'here',
    { source: 'location_default', taxRate: { rate: 2.6 } },
  ],
  [
    'no default',
    [rate('b', 2.6, here), rate('a', 3.8, here)],
    'here',
    { source: 'location_highest', taxRate: { rate: 3.8 } },
  ],
])('the standard rate with %s', (_, list, location, expected) => {
  // Compares only the fields that a case names, so some check the source alone.
  expect(resolveStandardTaxRate(list, t, location)).toMatchObject(expected);
});

// Only ids that begin with "manual-" or "loaded-" get tax fields. An empty id is left out while
// the percent stays; without a percent nothing is booked, even if there is an id.
test.each<[string, object | null, object]>([
  ['coffee', { id: 'a', rate: 8.1 }, {}],
  ['manual-1', { id: ' a ', rate: 8.1 }, { taxRateId: 'a', taxRatePercent: 8.1 }],
  ['loaded-1', { id: '', rate: 2.6 }, { taxRatePercent: 2.6 }],
  ['manual-1', null, {}],
  ['manual-1', { id: 'a' }, {}],
])('%s with rate %j is booked with %j', (id, taxRate, fields) => {
  expect(freeItemTaxFields({ product: { id, taxRate } as Parameters<typeof freeItemTaxFields>[0]['product'] })).toEqual(
    fields,
  );
});
