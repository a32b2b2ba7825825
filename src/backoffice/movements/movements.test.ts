/*
 * Tests how ranges and typed days become calendar days, how reasons are labelled, and how the
 * report looks on paper. Texts come from the real translations, and tests that depend on the
 * current time hold it first.
 */
import { afterEach, expect, test } from 'vitest';
import { holdTimers } from '../../../fixtures/heldTimers.ts';
import { readable } from '../../../fixtures/paper.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { getTranslation, type LanguageCode } from '../../i18n/texts.ts';
import { setClock } from '../../platform/clock.ts';
import { parseDayInput, rangeToDates } from './dayRange.ts';
import { reasonLabel } from './movement.ts';
import { buildStockMovementReport } from './movementReport.ts';

const textsOf =
  (language: LanguageCode): Translate =>
  (key, parameters) =>
    getTranslation(language, key, parameters);

afterEach(() => setClock());

test.each([
  ['today', '2026-03-03'],
  ['7d', '2026-02-25'],
  ['30d', '2026-02-02'],
  ['month', '2026-03-01'],
])('on 3 March 2026, "%s" begins on %s', (key, from) => {
  // Five past midnight on the device's clock, where a day taken from UTC could still be the one
  // before. Both ends count: seven days up to 3 March begin on 25 February.
  holdTimers(() => new Date(2026, 2, 3, 0, 5).getTime());
  expect(rangeToDates(key)).toEqual({ from, to: '2026-03-03' });
});

// Date would roll 29.02.2025 over to 1 March, and takes the year 0026 for 1926. Such input is
// refused because the date's parts no longer match what was typed.
test.each([
  ['1.2.2026', '2026-02-01'],
  [' 29.02.2024 ', '2024-02-29'],
  ...['29.02.2025', '31.04.2026', '0.1.2026', '1.13.2026', '1.1.26', '1.1.0026', '01-01-2026', ''].map((text) => [
    text,
    null,
  ]),
])('"%s" is the day %s', (text, day) => expect(parseDayInput(String(text))).toBe(day));

// WASTE is no filter of the list and still has a text; MELTED has none.
test('a reason without a text shows its code', () => {
  const t = textsOf('de');
  expect(['all', 'WASTE', 'MELTED', ''].map((code) => reasonLabel(code, t))).toEqual([
    'Alle',
    'Bruch/Abschreibung',
    'MELTED',
    '-',
  ]);
});

test('the report of some movements', async () => {
  holdTimers(() => new Date(2026, 2, 5, 18, 30).getTime());
  // Made from local time, so the report shows 09:07 in whatever time zone the test runs.
  const createdAt = new Date(2026, 2, 5, 9, 7).toISOString();
  // The second movement has no product name and the third neither user nor notes. 0.1 + 0.2 is
  // 0.30000000000000004, which puts the rounding of quantities on the sample too.
  const report = {
    restaurantName: 'Bijouterie Sonnegg',
    rangeLabel: 'Heute (2026-03-05 - 2026-03-05)',
    filterLabel: 'Alle',
    movements: [
      {
        createdAt,
        productName: 'Armbanduhr Automatik Edelstahl, Saphirglas',
        quantityDelta: -1,
        newQuantity: 2,
        reasonLabel: 'Verkauf',
        userName: 'Sandra Keller',
        notes: 'POS-1007, als Geschenk eingepackt',
      },
      { createdAt, quantityDelta: 1.5, newQuantity: 0.1 + 0.2, reasonLabel: 'Wareneingang', notes: 'Şahin' },
      { createdAt, productName: 'Etui', quantityDelta: 0, newQuantity: 3, reasonLabel: 'Reservierung' },
    ],
    totals: { inQty: 1.5, outQty: -1, netQty: 0.5, count: 3 },
    printedBy: 'Sandra Keller',
  };
  await expect(readable(buildStockMovementReport({ ...report, t: textsOf('de') }).toBuffer())).toMatchFileSnapshot(
    'samples/movements.txt',
  );
  const inEnglish = readable(buildStockMovementReport({ ...report, movements: [], t: textsOf('en') }).toBuffer());
  expect(inEnglish).toContain('STOCK MOVEMENTS');
});
