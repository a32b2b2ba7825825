/*
 * Checks the day report from the service's raw figures to the finished paper. The large and the
 * small day are compared with stored papers, while the other tests look at single lines, section
 * builders or the merge of a close answer with the summary. The print helper renders through the
 * real line builder with German texts and 42 columns. Dates are built from local parts around one
 * fixed moment, so the expected papers do not depend on when the tests run.
 */
import { expect, test } from 'vitest';
import { getTranslation } from '../../../i18n/texts.ts';
import { renderLinesToText } from '../../../printing/reportLines.ts';
import { buildDayReportLines, type DayReport } from './dayReportLines.ts';
import {
  cardBrandSection,
  expectedCashOf,
  fulfillmentSection,
  paymentRows,
  staffSection,
  taxRows,
} from './daySections.ts';
import { mergeZReportData } from './mergeZReportData.ts';

/**
 * Months count from 0, so this is 1 March 2026, ten minutes before midnight local time.
 */
const now = new Date(2026, 2, 1, 23, 50);

/**
 * The overrides are spread last, so a test can replace the defaults, as the interim report does
 * with type X.
 */
const print = (data: DayReport['data'], more: Partial<DayReport> = {}): string =>
  renderLinesToText(
    buildDayReportLines({
      type: 'Z',
      data,
      width: 42,
      tPrint: (key, parameters) => getTranslation('de', key, parameters),
      locale: 'de-CH',
      now,
      businessName: 'Sonnegg',
      printedBy: 'Sandra',
      ...more,
    }),
    42,
  ).join('\n');

/**
 * Carries no differenceCents, so the report has to work it out: 49500 counted less 50000 expected
 * gives -500.
 */
const day = {
  reportNumber: 7,
  closedDate: '2026-03-01T00:00:00Z',
  sinceDate: new Date(2026, 2, 1, 6, 30).toISOString(),
  totalRevenueCents: 123450,
  orderCount: 12,
  expectedCashCents: 50000,
  cashCounted: true,
  cashCountCents: 49500,
};

// Covers the optional sections together, with gaps on purpose: a dash as staff name, an empty card
// row, a tax row without gross and a recycler with unknown amounts.
test('a Z report of a large day', async () => {
  // The figures agree with each other. Payments come to 60000 + 63450 = 123450, the card brands to
  // 50000 + 13450 = 63450, and the drawer to 30000 opening + 60000 cash - 38000 taken out - 2000
  // purchases = 50000 expected. The second tax row gets its gross from 22856 + 594 = 23450.
  const paper = print(
    {
      ...day,
      totalTipsCents: 1250,
      invoicePendingCents: 40000,
      staffBreakdown: [
        { userName: 'Sandra', totalCents: 100000, cashCents: 60000, cardCents: 40000, dineInCents: 100000 },
        { userName: '—', totalCents: 23450 },
      ],
      breakdown: [
        { paymentTypeName: 'Bargeld', count: 8, totalCents: 60000, tipCents: 1250 },
        { code: 'CARD', count: 4, totalCents: 63450 },
      ],
      cardBrandBreakdown: [{ brand: 'visa', count: 3, totalCents: 50000 }, { count: 1, totalCents: 13450 }, {}],
      fulfillmentBreakdown: [
        { type: 'CATERING', count: 1, totalCents: 23450 },
        { type: 'DINE_IN', count: 11, totalCents: 100000 },
      ],
      taxBreakdown: [
        { ratePercent: 8.1, grossCents: 100000, netCents: 92507, taxCents: 7493 },
        { ratePercent: 2.6, netCents: 22856, taxCents: 594 },
      ],
      cancellationCount: 1,
      cancellationCents: 450,
      totalDiscountCents: 500,
      openingCashCents: 30000,
      cashSkimCents: 38000,
      purchasePayoutCashCents: 2000,
      guestCount: 31,
      onlineShop: { orderCount: 2, orderValueCents: 8000, paidOnlineCents: 8000, commissionRatePercent: 12.5 },
    },
    { businessAddress: 'Marktgasse 12', recycler: { baselineCents: null, nowCents: 84000, incomeCents: null } },
  );
  await expect(paper).toMatchFileSnapshot('papers/largeDay.txt');
});

test('a small day without count, for which the service has no details', async () => {
  // The data has neither payments nor taxes, so the basis close-only brings the note about missing
  // details.
  const paper = print({ ...day, cashCounted: false, differenceCents: -50000 }, { basis: 'close-only' });
  await expect(paper).toMatchFileSnapshot('papers/notCounted.txt');
});

test('an interim report has no end, no count and no online shop', () => {
  // A start that cannot be parsed falls back to the date of now without a time, and the end reads
  // as open.
  const paper = print({ ...day, onlineShop: { orderCount: 3 }, sinceDate: 'heute früh' }, { type: 'X' });
  expect(paper).toMatch(/Bericht von: +01\.03\.2026\nBericht bis: +offen/);
  expect(paper).not.toMatch(/Abschlusstag|KASSENSTAND|ONLINE/);
});

test.each([
  [1, 'Rate    Brutto             Netto    Steuer'],
  [10, '8.1%   1081.00             1000.00   81.00'],
  [100_000_000, 'Brutto CHF'],
])('taxes of %d times 108.10 fit the paper in one layout', (times, line) => {
  // 8.1 percent of 100.00 is 8.10, which makes 108.10 gross; the factor only widens the numbers.
  // At 100 million times they need the other layout, and the longest line must still be exactly 42
  // characters.
  const tax = { ratePercent: 8.1, grossCents: 10810 * times, netCents: 10000 * times, taxCents: 810 * times };
  const paper = print({ ...day, taxBreakdown: [tax] });
  expect(paper).toContain(line);
  expect(Math.max(...paper.split('\n').map(({ length }) => length))).toBe(42);
});

test('what the service sends in another shape still counts, and a text is no number', () => {
  // The text '500' is passed over although it looks like a number, and the 400.4 from the detail
  // is rounded to 400.
  expect(expectedCashOf({ expectedCashCents: '500', detail: { expectedCashCents: 400.4 } })).toBe(400);
  // The null entry is dropped, and a gross of 0 is replaced by 1000 + 81 = 1081.
  expect(taxRows({ taxBreakdown: [null, { ratePercent: 8.1, grossCents: 0, netCents: 1000, taxCents: 81 }] })).toEqual([
    { ratePercent: 8.1, grossCents: 1081, netCents: 1000, taxCents: 81 },
  ]);
  // These rows come from the plain user list, so the tip of 3 is not taken over and stays 0.
  expect(staffSection({ userBreakdown: [{ name: ' -- ', totalCents: 5, tipCents: 3 }] }, '?')).toMatchObject({
    detailed: false,
    rows: [{ name: '?', tipCents: 0 }],
  });
  // An empty staff list is still a list and wins over the user list, so there is no section.
  expect(staffSection({ staffBreakdown: [], userBreakdown: [{ totalCents: 5 }] }, '?')).toBeNull();
  expect(cardBrandSection({ cardBrands: [{ brand: 'twint' }] }, 'Andere')).toBeNull();
  // Objects and lists in place of a text count as missing: the payment falls back to its code or
  // to a question mark, the card to the label for other cards.
  const [name, cardBrands] = [{ de: 'Bar' }, [{ brand: ['visa'], label: {}, count: 1 }]];
  expect(paymentRows({ breakdown: [{ name, code: 'CASH' }, { name }] })?.map((row) => row.name)).toEqual(['CASH', '?']);
  expect(cardBrandSection({ cardBrands }, 'Andere')?.rows[0]?.label).toBe('Andere');
  // The known types come out in their fixed order whatever the input order and case, and CATERING
  // follows as an unknown one.
  const types = ['SHIPPING', 'dine_in', 'CATERING', 'PICKUP'].map((type) => ({ type, count: 1 }));
  expect(fulfillmentSection({ fulfillment: types })?.rows.map(({ type }) => type)).toEqual([
    'DINE_IN',
    'PICKUP',
    'SHIPPING',
    'CATERING',
  ]);
});

const summary = { totalRevenueCents: 123450, orderCount: 12, breakdown: [{}], taxBreakdown: [{}], sinceDate: 'then' };
/**
 * The empty tax list in the detail counts as present, so the merged case below fills sinceDate and
 * breakdown but not the taxes.
 */
const closed = { closedDate: '2026-03-01', totalRevenueCents: 123450, orderCount: 12, detail: { taxes: [] } };
// A single cent of difference in revenue, or a missing order count, is enough to keep the summary
// out. In the last row a null start is filled in, while an empty breakdown is left as the answer
// gave it.
test.each([
  [null, summary, 'no_close_response', []],
  [closed, null, 'no_summary', []],
  [{ ...closed, backdated: true }, summary, 'backdated', []],
  [{ ...closed, resealedEmptyClose: true }, summary, 'resealed', []],
  [{ ...closed, closedDate: '2026-02-27' }, summary, 'other_day', []],
  [{ ...closed, closedDate: now.toISOString() }, summary, 'merged', ['sinceDate', 'breakdown']],
  [{ ...closed, totalRevenueCents: 123451 }, summary, 'totals_differ', []],
  [{ ...closed, orderCount: undefined }, summary, 'totals_differ', []],
  [{ ...closed, sinceDate: null, breakdown: [] }, summary, 'merged', ['sinceDate']],
])('%j completed by the summary: %s', (answer, read, reason, filled) => {
  expect(mergeZReportData(answer, read, now)).toMatchObject({ reason, filled });
});
