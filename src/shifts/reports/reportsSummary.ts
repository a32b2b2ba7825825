/*
 * Turns the untyped answer of the service into a ReportsSummary whose fields are all present.
 * Every value passes through a reader for text, cents or amounts, so the screens need no checks of
 * their own. Where absence has a meaning, as with the comparison, the hours and the customers, the
 * result is null and not a row of zeros. Lists keep the order in which the service sent them.
 */
import { amountOf, wholeCents, wholeNumberOf } from '../../money.ts';
import { type Fields, fieldsOf, isRecord, recordsOf, textOf } from '../../platform/outsideData.ts';

export interface KeyFigures {
  revenueCents: number;
  orderCount: number;
  avgOrderCents: number;
  netCents: number;
  taxCents: number;
}

/**
 * The amount can be negative when more was refunded than taken; whoever draws shares has to allow
 * for that.
 */
interface PaymentType {
  name: string;
  amountCents: number;
  count: number;
}

export interface TopProduct {
  key: string;
  productName: string;
  quantity: number;
  revenueCents: number;
}

export interface Employee {
  userId: string;
  userName: string;
  orderCount: number;
  revenueCents: number;
}

/** What the service has worked out for a selection; it leaves out what it does not know. */
export interface ReportsSummary {
  totals: KeyFigures;
  /** The same for the period before. */
  comparison: KeyFigures | null;
  /** Revenue of each of the 24 hours; null when the service says nothing of hours. */
  hourly: number[] | null;
  /**
   * One entry for each day, with the date written like 2026-03-05.
   */
  trend: { date: string; revenueCents: number }[];
  paymentTypes: PaymentType[];
  /** Best first, and so are the employees. */
  topProducts: TopProduct[];
  employeeReport: Employee[];
  /**
   * Null means that the service sent no such record, which differs from a period with 0 customers.
   */
  customerStats: { newCustomers: number; returningCustomers: number } | null;
  /** Bills that guests have paid in parts. */
  splitReport: { count: number; revenueCents: number; paidCents: number; openCents: number };
}

/**
 * Used for both the period and the one before, so the two can be compared field by field.
 */
const readKeyFigures = (value: unknown): KeyFigures => {
  const { revenueCents, orderCount, avgOrderCents, netCents, taxCents } = fieldsOf(value);
  return {
    revenueCents: wholeCents(revenueCents),
    orderCount: amountOf(orderCount),
    avgOrderCents: wholeCents(avgOrderCents),
    netCents: wholeCents(netCents),
    taxCents: wholeCents(taxCents),
  };
};

/**
 * The index is the hour: an entry { hour: 9, revenueCents: 500 } gives a list of 24 with 500 at
 * index 9 and 0 elsewhere. If an hour occurs twice, the later entry replaces the earlier one.
 */
function readHours(value: unknown): number[] | null {
  const entries = recordsOf(value);
  // An empty list counts as no word about hours; 24 zeros would claim a day without revenue.
  if (!entries.length) return null;
  const hours = Array<number>(24).fill(0);
  for (const { hour, revenueCents } of entries) {
    const at = wholeNumberOf(hour);
    // Indexes 0 to 23 exist because the list was filled. Without this check an hour of 24 would
    // lengthen the list and -1 would become a stray property.
    if (at !== null && at in hours) hours[at] = wholeCents(revenueCents);
  }
  return hours;
}

/** An empty answer gives the figures of a period in which nothing happened. */
export function readReportsSummary(answer: unknown): ReportsSummary {
  const summary = fieldsOf(answer);
  const split = fieldsOf(summary.splitReport);
  const customers = fieldsOf(summary.customerStats);
  // Shared by the trend, the products and the employees; it takes the rest of an entry and picks
  // the revenue from it.
  const sold = ({ revenueCents }: Fields) => ({ revenueCents: wholeCents(revenueCents) });
  return {
    totals: readKeyFigures(summary.totals),
    comparison: isRecord(summary.comparison) ? readKeyFigures(summary.comparison) : null,
    hourly: readHours(summary.hourly),
    trend: recordsOf(summary.trend).map((entry) => ({ date: textOf(entry.date), ...sold(entry) })),
    paymentTypes: recordsOf(summary.paymentTypes).map(({ name, amountCents, count }) => ({
      name: textOf(name),
      amountCents: wholeCents(amountCents),
      count: amountOf(count),
    })),
    topProducts: recordsOf(summary.topProducts).map(({ key, productName, quantity, ...entry }) => ({
      key: textOf(key),
      productName: textOf(productName),
      quantity: amountOf(quantity),
      ...sold(entry),
    })),
    employeeReport: recordsOf(summary.employeeReport).map(({ userId, userName, orderCount, ...entry }) => ({
      userId: textOf(userId),
      userName: textOf(userName),
      orderCount: amountOf(orderCount),
      ...sold(entry),
    })),
    customerStats: isRecord(summary.customerStats)
      ? {
          newCustomers: amountOf(customers.newCustomers),
          returningCustomers: amountOf(customers.returningCustomers),
        }
      : null,
    splitReport: {
      count: amountOf(split.count),
      revenueCents: wholeCents(split.revenueCents),
      paidCents: wholeCents(split.paidCents),
      openCents: wholeCents(split.openCents),
    },
  };
}
