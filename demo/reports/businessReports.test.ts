/*
 * Starts a demo service on a clock that the tests hold and checks that figures reached by
 * different routes agree. signIn gives each test the signed-in calls and a shortcut to the
 * summary, and sum adds up one field of the rows that come back. The service reads now through a
 * function, so changing the variable moves its time. It is started anew before each test, and so
 * is the clock.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { signedInCalls } from '../../fixtures/shopCalls.ts';
import { closeDay } from '../day/registerDay.ts';
import { sampleSale } from '../sampleSale.ts';
import { startDemoService } from '../service.ts';

/** A Tuesday at noon: the week and the month are under way, and the books begin this morning. */
let now: number;
let service: Awaited<ReturnType<typeof startDemoService>>;

beforeEach(async () => {
  now = Date.parse('2026-03-17T11:00:00Z');
  service = await startDemoService(0, { now: () => now });
});
afterEach(() => service.close());

async function signIn(userId: string, pin: string) {
  const register = await signedInCalls(service.url, userId, pin);
  const summary = async (query: string) => (await register.get(`/pos/reports/summary?${query}`)).data;
  return { register, summary };
}

/**
 * A row without the field adds NaN, so a missing figure fails the comparison instead of passing as
 * zero.
 */
const sum = (rows: object[], field: string): number =>
  rows.reduce((total, row) => total + Number(row[field as keyof typeof row]), 0);

test('all figures of a period are the same money', async () => {
  const { summary } = await signIn('sandra', '1111');
  // A day, a running month, a past month, and a past week over all branches: both the shop's own
  // books and the days before them are covered.
  for (const query of ['period=day', 'period=month', 'month=2026-02', 'period=last_week&locationId=ALL']) {
    const { totals, hourly, trend, paymentTypes, employeeReport, topProducts } = await summary(query);
    // Four ways to divide the same sales, and the payment types as the fifth. The query is passed
    // as the message, so a failure names its period.
    const sums = [hourly, trend, employeeReport, topProducts].map((rows) => sum(rows, 'revenueCents'));
    expect([...sums, sum(paymentTypes, 'amountCents')], query).toEqual(Array(5).fill(totals.revenueCents));
    expect(totals.netCents + totals.taxCents, query).toBe(totals.revenueCents);
  }
});

test('periods follow the calendar, and a running one is compared with as much of the one before', async () => {
  const { summary } = await signIn('sandra', '1111');
  const month = await summary('period=month');
  // A running month lists its days up to today, 17 of them, not all 31.
  expect(month.trend.map(({ date }: { date: string }) => date)).toEqual(
    Array.from({ length: 17 }, (_, at) => `2026-03-${String(at + 1).padStart(2, '0')}`),
  );
  // One month before 17 March at noon is 17 February at noon. So the comparison must equal 1 to 16
  // February in full, plus the first twelve hours of the 17th.
  const sameDays = await summary('from=2026-02-01&to=2026-02-16');
  const sameMorning = await summary('from=2026-02-17&to=2026-02-17');
  const until = sum(sameMorning.hourly.slice(0, 12), 'revenueCents');
  expect(month.comparison.revenueCents).toBe(sameDays.totals.revenueCents + until);
  expect((await summary('period=last_week')).trend).toHaveLength(7);
  expect((await summary('from=2020-01-01&to=2020-12-31')).totals.revenueCents).toBe(0);
});

test('a sale stands in the figures of today and of the month, and a close leaves nothing to reconcile', async () => {
  const { register, summary } = await signIn('sandra', '1111');
  // Each reading also checks that the statistics agree with the summary of the day, and that the
  // payment types add up to the month's total.
  const read = async () => {
    const day = (await summary('period=day')).totals.revenueCents;
    const stats = (await register.get('/pos/orders/stats')).data;
    const close = (await register.get('/owner/accounting/monthly-close?month=2026-03')).data;
    expect([stats.revenueTodayCents, sum(close.ordersBasis.paymentBreakdown, 'amountCents')]).toEqual([
      day,
      close.ordersBasis.totalRevenueCents,
    ]);
    return { day, month: close.ordersBasis.totalRevenueCents, reconciliation: close.reconciliation };
  };
  const before = await read();
  const sale = sampleSale(service.shop, { espresso: 2 });
  await register.post('/pos/orders', sale);
  now += 60_000;
  const after = await read();
  // The two espressos come to 900 cents, and the day and the month must both rise by just that.
  expect([after.day - before.day, after.month - before.month]).toEqual([900, 900]);
  // Until today is closed, its whole revenue is the difference. The earlier days of the month add
  // nothing to it, as they count as closed with what they sold.
  expect(after.reconciliation).toMatchObject({ revenueDeltaCents: after.day, missingCloseDays: ['2026-03-17'] });
  closeDay(service.shop);
  const { reconciliation } = await read();
  expect(reconciliation).toMatchObject({ revenueDeltaCents: 0, orderCountDelta: 0, missingCloseDays: [] });
});

test('staff without the right see what sells, but no revenue', async () => {
  const { register, summary } = await signIn('aylin', '3333');
  const { topProducts, ...rest } = await summary('period=day');
  // The product has no revenueCents, and rest must be empty: the other figures are left out
  // altogether, not sent as zero.
  expect([topProducts[0], rest]).toEqual([{ key: 'buttergipfel', productName: 'Buttergipfel', quantity: 7 }, {}]);
  expect((await register.get('/pos/orders/stats')).data).toEqual({
    reservationsToday: expect.any(Number),
    guestsToday: 0,
  });
  expect((await register.get('/owner/accounting/monthly-close?month=2026-03')).status).toBe(403);
});
