/*
 * Sets what the orders of a month brought in against what its daily closes recorded, for the
 * shop's own location. monthlyClose groups the month's sales by day and hands them to closesOf,
 * which returns one list of closes from before and after the books begin. The reconciliation is
 * the difference between the two sides: zero when they agree, positive when sales are not yet in a
 * close.
 */
import type { FastifyInstance } from 'fastify';
import { groups, isCash, isCashless, taxesOf, totalOf } from '../day/dayFigures.ts';
import { sum } from '../goods/prices.ts';
import { location } from '../location.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import { totalsOf } from './businessReports.ts';
import type { DatedSale } from './earlierDays.ts';
import { readPeriod } from './reportPeriods.ts';
import { clockAt, firstDay, soldBetween } from './soldBetween.ts';

interface DailyClose {
  date: string;
  totalRevenueCents: number;
  orderCount: number;
}

/** The closes of a month. Before the shop's books begin, each day was closed with what it had sold. */
function closesOf(shop: Shop, month: string, days: [string, DatedSale[]][]): DailyClose[] {
  // Dates written as "2026-03-17" sort as text just as they do in time, so the plain comparison in
  // the filter is enough.
  const booksBegin = firstDay(shop).toString();
  const earlier = days
    .filter(([date]) => date < booksBegin)
    .map(([date, sales]) => {
      const { totalCents: totalRevenueCents, count: orderCount } = totalOf(sales);
      return { date, totalRevenueCents, orderCount };
    });
  const sealed = shop.sealedDays
    .filter(({ closedDate }) => closedDate.startsWith(month))
    .map(({ closedDate: date, totalRevenueCents, orderCount }) => ({ date, totalRevenueCents, orderCount }));
  return [...earlier, ...sealed];
}

function monthlyClose(shop: Shop, month: string) {
  const sales = soldBetween(shop, [location.id], readPeriod({ month }, clockAt(shop.now())).span);
  const { revenueCents, orderCount, avgOrderCents } = totalsOf(sales);
  // Sorted by date, so that missingCloseDays comes out in calendar order.
  const days = groups(sales, ({ when }) => when.slice(0, 10)).sort(([one], [other]) => one.localeCompare(other));
  const list = closesOf(shop, month, days);
  // A date that stands twice in the list counts as one closed day, while the sums take in both
  // entries.
  const closedDays = new Set(list.map(({ date }) => date));
  const closedCents = sum(list.map(({ totalRevenueCents }) => totalRevenueCents));
  // With 10000 cents from orders and 8500 from closes, revenueDeltaCents is 1500, and the days
  // that have sales but no close are named.
  return {
    month,
    location: { restaurantName: location.name, name: location.name, address: location.address },
    ordersBasis: {
      totalRevenueCents: revenueCents,
      orderCount,
      avgOrderCents,
      cashRevenueCents: totalOf(sales.filter(isCash)).totalCents,
      cardRevenueCents: totalOf(sales.filter(isCashless)).totalCents,
      tipCents: totalOf(sales).tipCents,
      paymentBreakdown: groups(sales, ({ name }) => name).map(([name, part]) => {
        const { count, totalCents: amountCents } = totalOf(part);
        return { name, count, amountCents };
      }),
      taxBreakdown: taxesOf(sales),
    },
    dailyCloses: { list, totalRevenueCents: closedCents },
    reconciliation: {
      revenueDeltaCents: revenueCents - closedCents,
      orderCountDelta: orderCount - sum(list.map((close) => close.orderCount)),
      daysWithRevenue: days.length,
      daysClosed: closedDays.size,
      missingCloseDays: days.map(([date]) => date).filter((date) => !closedDays.has(date)),
    },
  };
}

export function serveMonthlyClose(app: FastifyInstance, shop: Shop): void {
  app.get<{ Querystring: { month?: string } }>('/owner/accounting/monthly-close', ({ query, staff }) => {
    // Only the role counts here. The pos.reports permission, which opens the revenue in the
    // summary, is not enough.
    if (staff.role !== 'RESTAURANT_OWNER') throw new Refusal(403, 'permission_denied');
    // Without a month the current one is taken by the shop's clock, in the form "2026-03".
    return monthlyClose(shop, query.month ?? clockAt(shop.now()).toPlainDate().toPlainYearMonth().toString());
  });
}
