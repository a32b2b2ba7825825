/*
 * Works out the reports of the register from dated sales. readPeriod turns a query into a span and
 * the one before it, soldBetween fetches the sales of the chosen branches, and the functions here
 * group that one list by hour, product, employee, customer or split bill. Because the parts are
 * cut from the same list, their revenue adds up to the same total. seesRevenue decides in both
 * register routes whether money is part of the answer.
 */
import type { FastifyInstance } from 'fastify';
import { goodsOf, groups, taxesOf, totalOf } from '../day/dayFigures.ts';
import { sum } from '../goods/prices.ts';
import { reservationRecord } from '../guests/reservations.ts';
import { branches, location } from '../location.ts';
import { Refusal } from '../requests/refusal.ts';
import { dueCents } from '../sales/orders.ts';
import type { Shop } from '../shop.ts';
import type { StaffMember } from '../staff/staff.ts';
import type { DatedSale } from './earlierDays.ts';
import { type PeriodQuery, readPeriod } from './reportPeriods.ts';
import { clockAt, daysOf, soldBetween } from './soldBetween.ts';

/**
 * The owner needs no permission. For others it must be exactly true, so a permission that is not
 * set counts as no.
 */
export const seesRevenue = ({ role, permissions }: StaffMember): boolean =>
  role === 'RESTAURANT_OWNER' || permissions['pos.reports'] === true;

const revenueOf = (sales: DatedSale[]): number => totalOf(sales).totalCents;

/**
 * Characters 11 and 12 of "2026-12-24T09:41" are the hour, "09", which is why the hour is padded
 * before it is looked up. The list has 24 entries even when nothing was sold, and the position is
 * the hour.
 */
const byHour = (sales: DatedSale[]): number[] => {
  const hours = new Map(groups(sales, ({ when }) => when.slice(11, 13)));
  return Array.from({ length: 24 }, (_, hour) => revenueOf(hours.get(String(hour).padStart(2, '0')) ?? []));
};

/**
 * Revenue comes from the sales, net and tax from their tax groups. The average is rounded to whole
 * cents, 1000 cents over 3 orders giving 333, and is 0 without orders, where the division would
 * give NaN. The monthly close uses these totals too.
 */
export function totalsOf(sales: DatedSale[]) {
  const { totalCents: revenueCents, count: orderCount } = totalOf(sales);
  const taxes = taxesOf(sales);
  return {
    revenueCents,
    orderCount,
    avgOrderCents: orderCount ? Math.round(revenueCents / orderCount) : 0,
    netCents: sum(taxes.map(({ netCents }) => netCents)),
    taxCents: sum(taxes.map(({ taxCents }) => taxCents)),
  };
}

/** By pieces: what sells often, not what is dear. */
const topProductsOf = (sales: DatedSale[]) =>
  groups(goodsOf(sales), ({ productId, productName }) => productId || productName)
    .map(([key, lines]) => ({
      key,
      productName: lines[0]?.productName ?? '',
      quantity: Math.round(sum(lines.map(({ quantity }) => quantity))),
      revenueCents: Math.round(sum(lines.map(({ grossCents }) => grossCents))),
    }))
    .filter(({ quantity }) => quantity > 0)
    .sort((one, other) => other.quantity - one.quantity);

/**
 * A sale carries the name of its seller and no id, so the id is looked up by name. Someone who is
 * not among this shop's staff, as may be the case for another branch, gets the name as id.
 */
const employeesOf = (shop: Shop, sales: DatedSale[]) =>
  groups(sales, ({ staffName }) => staffName)
    .map(([userName, part]) => {
      const { totalCents: revenueCents, count: orderCount } = totalOf(part);
      return {
        userId: shop.staff.find(({ name }) => name === userName)?.id ?? userName,
        userName,
        orderCount,
        revenueCents,
      };
    })
    .sort((one, other) => other.revenueCents - one.revenueCents);

/**
 * Counts people, not purchases, and leaves out sales without a known customer. Whoever is new in
 * one of their sales counts as new for the whole span: of 5 customers with 2 new ones, 3 are
 * returning.
 */
function customersOf(sales: DatedSale[]) {
  const customers = groups(
    sales.filter(({ customer }) => customer),
    ({ customer = '' }) => customer,
  );
  const newCustomers = customers.filter(([, bought]) => bought.some(({ isNewCustomer }) => isNewCustomer)).length;
  return { newCustomers, returningCustomers: customers.length - newCustomers };
}

/** Bills of which guests paid their parts apart, and what is left to pay of them. */
function splitsOf(shop: Shop, sales: DatedSale[]) {
  // A part that became an order of its own points to its bill, while an order with splitKeys is
  // the bill itself. Other orders give an empty text, which the filter below drops as falsy.
  const billOf = ({ order }: DatedSale) => order.fromSplitTicketId ?? (order.splitKeys?.length ? order.id : '');
  const parts = sales.filter(billOf);
  const bills = groups(parts, billOf).map(([id]) => id);
  // Only bills that had a part paid in this span are asked what is still due. With 3000 cents paid
  // and 1500 open, the report shows 4500 as revenue.
  const openCents = sum(
    shop.orders.filter(({ id, ticketStatus }) => ticketStatus === 'SAVED' && bills.includes(id)).map(dueCents),
  );
  const paidCents = revenueOf(parts);
  return { count: bills.length, revenueCents: paidCents + openCents, paidCents, openCents };
}

/**
 * Without a locationId the shop's own branch is meant, and ALL takes every branch. An unknown id
 * is refused, so the list that comes back has at least one entry.
 */
function branchesOf(locationId = location.id): string[] {
  const found = branches.map(({ id }) => id).filter((id) => locationId === 'ALL' || id === locationId);
  if (!found.length) throw new Refusal(404, 'location_not_found');
  return found;
}

export function serveReports(app: FastifyInstance, shop: Shop): void {
  app.get<{ Querystring: PeriodQuery & { locationId?: string } }>('/pos/reports/summary', ({ query, staff }) => {
    const { span, before } = readPeriod(query, clockAt(shop.now()));
    const places = branchesOf(query.locationId);
    const sales = soldBetween(shop, places, span);
    // Worked out before the check because both answers contain it.
    const topProducts = topProductsOf(sales);
    // What sells well is no secret among staff, what it brings in is.
    if (!seesRevenue(staff)) return { topProducts: topProducts.map(({ revenueCents: _, ...product }) => product) };
    // The trend goes through the days of the span, not through this map, so a day without sales
    // still gets its row.
    const days = new Map(groups(sales, ({ when }) => when.slice(0, 10)));
    return {
      totals: totalsOf(sales),
      comparison: totalsOf(soldBetween(shop, places, before)),
      hourly: byHour(sales).map((revenueCents, hour) => ({ hour, revenueCents })),
      trend: daysOf(shop, span).map((date) => ({ date, revenueCents: revenueOf(days.get(date) ?? []) })),
      paymentTypes: groups(sales, ({ name }) => name).map(([name, part]) => {
        const { totalCents: amountCents, count } = totalOf(part);
        return { name, amountCents, count };
      }),
      topProducts,
      employeeReport: employeesOf(shop, sales),
      customerStats: customersOf(sales),
      splitReport: splitsOf(shop, sales),
    };
  });

  app.get('/pos/orders/stats', ({ staff }) => {
    const now = clockAt(shop.now());
    // The same reading of a day as in the summary, so both show the same revenue. The span before
    // it ends yesterday at this time of day.
    const { span, before } = readPeriod({ period: 'day' }, now);
    const sales = soldBetween(shop, [location.id], span);
    // An order paid in several payments stands behind several sales. The set keeps it once, so its
    // guests are not counted again for each payment.
    const orders = new Set(sales.map(({ order }) => order));
    const today = now.toPlainDate().toString();
    return {
      ...(seesRevenue(staff) && {
        revenueTodayCents: revenueOf(sales),
        revenueYesterdaySameTimeCents: revenueOf(soldBetween(shop, [location.id], before)),
        hourlyRevenue: byHour(sales),
      }),
      reservationsToday: shop.reservations
        .filter(({ status }) => !['CANCELLED', 'NO_SHOW'].includes(status))
        .filter((reservation) => reservationRecord(reservation).date === today).length,
      // Where nobody sits down, every sale is a customer.
      guestsToday: [...orders].filter(
        ({ fulfillmentType }) => shop.features.businessMode !== 'food' || fulfillmentType === 'DINE_IN',
      ).length,
    };
  });

  app.get('/owner/backoffice/branches', () => branches);
}
