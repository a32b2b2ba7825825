/*
 * Checks the business reports at two levels. The plain tests pass raw answers and typed texts to
 * the functions behind the figures and compare sums, shares, chart points and periods. The two
 * tests with a shop run a whole visit against a simulated service: they sign in, begin the visit,
 * change the selection and wait for the store to settle. Each choice can set off a request by
 * itself, so the order of the choices decides what the service is asked.
 */
import { afterEach, describe, expect, test as plainTest } from 'vitest';
import { until } from '../../../fixtures/checkout.ts';
import { holdTimers } from '../../../fixtures/heldTimers.ts';
import { test } from '../../../fixtures/shop.ts';
import { setClock } from '../../platform/clock.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { trendPoints } from './charts/RevenueTrend.tsx';
import { formatCHF, formatCount } from './figureTexts.ts';
import { barWidth, changeOf, paymentSplitOf, trendOf } from './reportFigures.ts';
import { closeMonthOf, readRange, type Selection } from './reportPeriods.ts';
import { readReportsSummary } from './reportsSummary.ts';
import { createReportsVisit } from './reportsVisit.ts';

/**
 * Equals the selection a new visit opens with, so it can be compared with summaryOf and spread to
 * vary a single part.
 */
const today: Selection = { period: 'day', month: null, range: null, branch: '' };

// A test may put its own clock in place; this call keeps that clock from reaching the next test.
afterEach(() => setClock());

describe('figures', () => {
  plainTest('large sums are grouped, their Rappen are not', () => {
    expect([123450, -123450, 0, 123456789, 99900].map(formatCHF)).toEqual([
      "CHF 1'234.50",
      "CHF -1'234.50",
      'CHF 0.00',
      "CHF 1'234'567.89",
      'CHF 999.00',
    ]);
    expect(formatCount(1233.6)).toBe("1'234");
  });

  // With 0 or nothing before, there is no base to divide by, so the change is null and not an
  // endless percentage. No change at all counts as rising.
  plainTest.each([
    [150, 100, { text: '+50.0%', isRising: true }],
    [50, 100, { text: '-50.0%', isRising: false }],
    [100, 100, { text: '+0.0%', isRising: true }],
    [100, 0, null],
    [100, undefined, null],
  ])('%s after %s', (current, previous, change) => expect(changeOf(current, previous)).toEqual(change));

  plainTest('three payment types stand for themselves, the others together', () => {
    // The amounts add up to 1000 and come unsorted, so the split has to do the ordering itself.
    const paymentTypes = [60, 500, 40, 300, 100].map((amountCents) => ({
      name: `${amountCents}`,
      amountCents,
      count: 1,
    }));
    const split = paymentSplitOf(readReportsSummary({ paymentTypes }), 'Andere');
    // Each start is the sum of the shares before it: 500 of 1000 puts the second at 0.5, 300 more
    // puts the third at 0.8. The 60 and 40 left over become one segment of 100 with a count of 2.
    expect(split?.segments.map(({ name, amountCents, count, start }) => [name, amountCents, count, start])).toEqual([
      ['500', 500, 1, 0],
      ['300', 300, 1, 0.5],
      ['100', 100, 1, 0.8],
      ['Andere', 100, 2, 0.9],
    ]);
    // The legend still lists all five types; the two that share a segment also share its colour.
    expect(split?.legend.map(({ colour }) => colour)).toEqual(['#f97316', '#3b82f6', '#22c55e', '#64748b', '#64748b']);
    expect(paymentSplitOf(readReportsSummary({ paymentTypes: [{ name: 'Bar', amountCents: 0 }] }), '')).toBeNull();
    // A negative amount takes no room in the ring and does not shrink the whole: 100 is measured
    // against 100, not against 80.
    const refundedInCash = readReportsSummary({ paymentTypes: [{ amountCents: 100 }, { amountCents: -20 }] });
    expect(paymentSplitOf(refundedInCash, '')?.segments.map(({ fraction }) => fraction)).toEqual([1, 0]);
  });

  plainTest('one day is drawn by the hour, a longer time by its days', () => {
    // The revenue is the index times 100, so every entry after the first carries its own sum and
    // would show up if it landed in a wrong hour.
    const summary = readReportsSummary({
      hourly: [24, -1, 3.5, null, '9', 9].map((hour, at) => ({ hour, revenueCents: at * 100 })),
      trend: [{ date: '2026-03-05', revenueCents: 200 }],
    });
    expect(trendOf(summary, today)).toMatchObject({ maximum: 500, axis: ['00:00', '12:00', '24:00'] });
    // Just the 500 of the last entry is left. Had null been read as hour 0, its 300 would stand
    // here too.
    expect(summary.hourly?.filter(Boolean)).toEqual([500]);
    // The period is still the day, yet a chosen month outranks it and the trend is taken instead
    // of the hours.
    const ofMonth = trendOf(summary, { ...today, month: '2026-03' });
    expect(ofMonth).toEqual({ values: [200], maximum: 200, axis: ['5.3.'] });
    // A single point has no distance to spread over and sits at the left edge; being the maximum,
    // it is at the top.
    expect(ofMonth && trendPoints(ofMonth)).toEqual(['8.0,8.0']);
    // The values run from 162 at the bottom up to 8 at the top, so half the maximum lies at 162 -
    // 154 / 2 = 85.
    expect(trendPoints({ values: [0, 50, 100], maximum: 100 })).toEqual(['8.0,162.0', '300.0,85.0', '592.0,8.0']);
    expect(trendOf(readReportsSummary({ hourly: [{ hour: 1, revenueCents: 0 }] }), today)).toBeNull();
  });

  plainTest('the smallest bar can still be seen', () => {
    // 10 of 1000 would be 1 percent and is raised to 2, while 0 of 0 stays 0 and does not become
    // NaN.
    expect([barWidth(1000, 1000), barWidth(10, 1000), barWidth(0, 0)]).toEqual([100, 2, 0]);
  });

  // Spaces around a date and missing leading zeros are accepted, and a range may be a single day.
  // Refused are a reversed range, days the calendar lacks (February 29 exists in 2028 but not in
  // 2026), and years that are short or far too early.
  plainTest.each([
    ['1.3.2026', ' 15.03.2026 ', { from: '2026-03-01', to: '2026-03-15' }],
    ['29.2.2028', '29.2.2028', { from: '2028-02-29', to: '2028-02-29' }],
    ['15.3.2026', '1.3.2026', null],
    ['1.3.2026', '31.4.2026', null],
    ['29.02.2026', '1.3.2026', null],
    ['1.3.25', '2.3.2026', null],
    ['01-03-2026', '02-03-2026', null],
    ['1.1.0099', '2.3.2026', null],
  ])('from %s to %s', (from, to, range) => expect(readRange(from, to)).toEqual(range));

  plainTest('a close can be printed of whole months only', () => {
    // On January 31 the month before lies in another year, which a plain subtraction from the
    // month number would miss.
    holdTimers(() => Date.parse('2026-01-31T12:00:00'));
    const months = (['week', 'custom', 'month', 'last_month'] as const).map((period) =>
      closeMonthOf({ ...today, period }),
    );
    expect(months).toEqual([null, null, '2026-01', '2025-12']);
    expect(closeMonthOf({ ...today, month: '2025-07' })).toBe('2025-07');
  });
});

test('the figures follow the selection; an answer to an earlier one changes nothing', async ({ service: { shop } }) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const { visit, begin } = createReportsVisit();
  const state = visit.getState;
  // Keeps the query of each request for the summary; other addresses have no second part after the
  // split and drop out.
  const asked = () => shop.requests.flatMap(({ url }) => url.split('/pos/reports/summary?')[1] ?? []);
  const end = begin();
  // The guests come with a separate daily request, so this waits for both that one and the
  // summary.
  await until(() =>
    expect(state()).toMatchObject({ loading: false, summaryOf: today, guestsToday: expect.any(Number) }),
  );
  const ofToday = state().summary;
  expect(ofToday).not.toBeNull();

  // No range has been applied yet, so there is nothing to ask for: the figures stay, and the list
  // of requests below has no entry for this step.
  state().choosePeriod('custom');
  state().typeRange({ fromText: '15.3.2026', toText: '1.3.2026' });
  state().applyCustomRange();
  expect(state()).toMatchObject({ loading: false, isRangeInvalid: true, summary: ofToday });

  // Holds the answer for the month back, so it can arrive after the answers to the later choices.
  shop.failures = [{ kind: 'slow', path: 'month=', ms: 300, times: 1 }];
  state().chooseMonth('2026-11');
  state().typeRange({ fromText: '1.3.2026' });
  // Each call passes one of the two texts; the other must survive, or the range could not be read.
  state().typeRange({ toText: '15.3.2026' });
  state().applyCustomRange();
  state().chooseBranch('ALL');
  await until(() => expect(state()).toMatchObject({ loading: false, summaryOf: { period: 'custom', branch: 'ALL' } }));
  const range = 'from=2026-03-01&to=2026-03-15';
  await until(() => expect(asked()).toEqual(['period=day', 'month=2026-11', range, `${range}&locationId=ALL`]));

  await useAuthStore.getState().loginWithPin('aylin', '3333');
  // The change of user clears the figures within the sign-in itself, so nothing has to be waited
  // for here.
  expect(state()).toMatchObject({ loading: false, summary: null });
  end();
});

test('a request that failed goes out again, and the older figures do not pass for its answer', async ({
  service: { shop },
}) => {
  await useAuthStore.getState().loginWithPin('sandra', '1111');
  const timers = holdTimers();
  // Finds the retry by its delay, which must match RETRY_MS in the visit.
  const retry = () => [...timers].find(({ ms }) => ms === 10_000);
  const { visit, begin } = createReportsVisit();
  const end = begin();
  await until(() => expect(visit.getState().loading).toBe(false));
  shop.failures = [{ kind: 'refuse', path: 'period=last_month', times: 1 }];
  visit.getState().choosePeriod('last_month');
  await until(() => expect(retry()).toBeDefined());
  // A failure leaves loading true because a retry is pending, and summaryOf still names the
  // selection the visible figures belong to.
  expect(visit.getState()).toMatchObject({ loading: true, summaryOf: today });
  retry()?.run();
  await until(() => expect(visit.getState()).toMatchObject({ loading: false, summaryOf: { period: 'last_month' } }));

  shop.failures = [{ kind: 'refuse', path: 'period=week' }];
  visit.getState().choosePeriod('week');
  await until(() => expect(retry()).toBeDefined());
  visit.getState().choosePeriod('custom');
  // Custom without a range asks for nothing, but it must still cancel the pending retry and end
  // the loading state.
  expect([retry(), visit.getState().loading]).toEqual([undefined, false]);
  end();
});
