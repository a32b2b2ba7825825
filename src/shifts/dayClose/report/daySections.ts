/*
 * Reads the service's day data into typed rows and sections for the report. The same block can
 * stand at the top level, under detail or under another name, and each reader tries these places
 * in a fixed order. Values that are no proper text or number are replaced or dropped, so a
 * malformed entry does not stop the report. Blocks without usable rows come back as null, which
 * the report takes as the sign to leave them out.
 */
import { type Fields, fieldsOf, isRecord, textOf } from '../../../platform/outsideData.ts';
import { centsOf, type DayData, figureOf, firstFigure, sumOf } from './figures.ts';

/*
 * Each block of a day's figures, wherever the service has put it. A block that is absent or empty is null.
 */

export interface PaymentRow {
  name: string;
  count: number;
  totalCents: number;
  tipCents: number;
}

/**
 * These fields are copied from a staff entry by name and also form the type of a row, so a field
 * added here reaches both. To be printed it needs a place in STAFF_DETAILS as well.
 */
const DETAILS = [
  'tipCents',
  'cashCents',
  'cardCents',
  'dineInCents',
  'pickupCents',
  'deliveryCents',
  'otherCents',
] as const;
export type StaffRow = { name: string; count: number; totalCents: number } & Record<(typeof DETAILS)[number], number>;

export interface StaffSection {
  /** Whether the service says more of each person than a total. */
  detailed: boolean;
  rows: StaffRow[];
  totalCents: number;
}

/** What is shown below a person's total, in this order, where it is above 0. */
export const STAFF_DETAILS = [
  ['dineInCents', 'zr_ff_dine_in'],
  ['pickupCents', 'zr_ff_pickup'],
  ['deliveryCents', 'zr_ff_delivery'],
  ['otherCents', 'zr_ff_other'],
  ['cashCents', 'zr_pay_cash'],
  ['cardCents', 'zr_pay_card'],
  ['tipCents', 'zr_tip'],
] as const satisfies readonly (readonly [keyof StaffRow, string])[];

/**
 * Rows with sums taken over just these rows, not totals sent by the service.
 */
export interface Section<Row> {
  rows: Row[];
  count: number;
  totalCents: number;
}

export interface CardBrandRow {
  brand: string;
  label: string;
  count: number;
  totalCents: number;
  tipCents: number;
}

export interface FulfillmentRow {
  type: string;
  labelKey: string;
  count: number;
  totalCents: number;
}

export interface TaxRow {
  ratePercent: number;
  grossCents: number;
  netCents: number;
  taxCents: number;
}

export interface OnlineShop {
  orderCount: number;
  orderValueCents: number;
  paidOnlineCents: number;
  paidAtStoreCents: number;
  commissionCents: number;
  commissionRatePercent: number | null;
  payoutCents: number;
}

/**
 * The second place in which the service may put its blocks.
 */
const detailOf = (data: DayData): Fields => fieldsOf(data.detail);

/** The records of the first value that is a list. */
const firstList = (...values: unknown[]): Fields[] => values.find(Array.isArray)?.filter(isRecord) ?? [];

/**
 * Turns an empty list into null, so that callers need a single test for absence.
 */
const orNull = <Row>(rows: Row[]): Row[] | null => (rows.length > 0 ? rows : null);

/**
 * Either figure is enough to keep a row, and a negative total counts as well.
 */
const hasFigures = ({ count, totalCents }: { count: number; totalCents: number }): boolean =>
  count !== 0 || totalCents !== 0;

const sectionOf = <Row extends { count: number; totalCents: number }>(rows: Row[]): Section<Row> | null =>
  rows.length > 0 ? { rows, count: sumOf(rows, 'count'), totalCents: sumOf(rows, 'totalCents') } : null;

/**
 * The name is the first usable text of three fields, with a question mark as the last resort.
 * Unlike card and fulfillment rows, payments without count and amount are kept.
 */
export const paymentRows = (data: DayData): PaymentRow[] | null =>
  orNull(
    firstList(data.breakdown, detailOf(data).paymentTypes).map((entry) => ({
      name: [entry.paymentTypeName, entry.name, entry.code].map(textOf).find(Boolean) ?? '?',
      count: centsOf(entry.count),
      totalCents: centsOf(entry.totalCents),
      tipCents: centsOf(entry.tipCents),
    })),
  );

export function staffSection(data: DayData, unassigned: string): StaffSection | null {
  // The mere presence of a list here decides, even if it is empty: the user list is then not
  // consulted, and the section comes out null.
  const detailedList = [data.staffBreakdown, detailOf(data).staff].find(Array.isArray);
  const detailed = detailedList !== undefined;
  const rows = firstList(detailedList, data.userBreakdown).map((entry) => {
    const name = textOf(entry.userName) || textOf(entry.name);
    // Rows from the plain user list get 0 in each detail, so the fields exist on all rows and
    // nothing is printed for them.
    const details = DETAILS.map((field) => [field, detailed ? centsOf(entry[field]) : 0]);
    // A name that is empty or made of dashes alone is replaced by the given text; a dash within a
    // name does no harm. The spread of built entries hides the field names from the compiler,
    // hence the cast.
    return {
      name: /^[-–—]*$/.test(name) ? unassigned : name,
      count: centsOf(entry.count),
      totalCents: centsOf(entry.totalCents),
      ...Object.fromEntries(details),
    } as StaffRow;
  });
  return rows.length > 0 ? { detailed, rows, totalCents: sumOf(rows, 'totalCents') } : null;
}

export function cardBrandSection(data: DayData, otherCard: string): Section<CardBrandRow> | null {
  const rows = firstList(data.cardBrandBreakdown, detailOf(data).cardBrands, data.cardBrands).map((entry) => {
    // Lower case makes Visa and VISA the same brand. A missing brand becomes 'other' and then
    // takes the given label, even where the entry has a label of its own.
    const brand = textOf(entry.brand).toLowerCase() || 'other';
    return {
      brand,
      label: brand === 'other' ? otherCard : textOf(entry.label) || brand.toUpperCase(),
      count: centsOf(entry.count),
      totalCents: centsOf(entry.totalCents),
      tipCents: centsOf(entry.tipCents),
    };
  });
  return sectionOf(rows.filter(hasFigures));
}

/**
 * The order of the entries is also the order of the rows on the paper.
 */
const FULFILLMENT_LABELS = new Map([
  ['DINE_IN', 'zr_ff_dine_in'],
  ['PICKUP', 'zr_ff_pickup'],
  ['DELIVERY', 'zr_ff_delivery'],
  ['SHIPPING', 'zr_ff_shipping'],
]);
const knownTypes = [...FULFILLMENT_LABELS.keys()];
/**
 * Unknown types share the place after the last known one. With four known types SHIPPING gets 3
 * and CATERING gets 4.
 */
const placeOf = ({ type }: FulfillmentRow): number =>
  knownTypes.includes(type) ? knownTypes.indexOf(type) : knownTypes.length;

export function fulfillmentSection(data: DayData): Section<FulfillmentRow> | null {
  const rows = firstList(data.fulfillmentBreakdown, detailOf(data).fulfillment, data.fulfillment).map((entry) => {
    // Made upper case before the lookup, so 'dine_in' finds its label. An unknown type keeps its
    // own row and name and merely shares the label for others.
    const type = (textOf(entry.type) || textOf(entry.fulfillmentType) || 'OTHER').toUpperCase();
    return {
      type,
      labelKey: FULFILLMENT_LABELS.get(type) ?? 'zr_ff_other',
      count: centsOf(entry.count),
      totalCents: centsOf(entry.totalCents),
    };
  });
  // The filter yields a new list, so sorting in place leaves the input alone. The sort is stable,
  // and unknown types keep the order in which they came.
  return sectionOf(rows.filter(hasFigures).sort((one, other) => placeOf(one) - placeOf(other)));
}

export const taxRows = (data: DayData): TaxRow[] | null =>
  orNull(
    firstList(data.taxBreakdown, detailOf(data).taxes).map((entry) => {
      // Both are needed for the gross too: where it is missing or 0 it becomes net plus tax, as in
      // 1000 + 81 = 1081.
      const netCents = centsOf(entry.netCents);
      const taxCents = centsOf(entry.taxCents);
      const { ratePercent } = entry;
      return {
        ratePercent: typeof ratePercent === 'number' && Number.isFinite(ratePercent) ? ratePercent : 0,
        grossCents: figureOf(entry.grossCents) || netCents + taxCents,
        netCents,
        taxCents,
      };
    }),
  );

/**
 * A shop without orders counts as absent, even if it carries other amounts.
 */
export function onlineShopOf(data: DayData): OnlineShop | null {
  const shop = [data.onlineShop, detailOf(data).onlineShop].find(isRecord);
  const orderCount = centsOf(shop?.orderCount);
  if (!shop || orderCount <= 0) return null;
  // Null keeps an unknown rate apart from a rate of 0, which the report prints as a rate.
  const rate = shop.commissionRatePercent;
  return {
    orderCount,
    orderValueCents: centsOf(shop.orderValueCents),
    paidOnlineCents: centsOf(shop.paidOnlineCents),
    paidAtStoreCents: centsOf(shop.paidAtStoreCents),
    commissionCents: centsOf(shop.commissionCents),
    commissionRatePercent: typeof rate === 'number' && Number.isFinite(rate) ? rate : null,
    payoutCents: centsOf(shop.payoutCents),
  };
}

/** "2026-03-01", the calendar day that was closed. */
export const closedDayOf = (data: DayData): string | null =>
  /^\d{4}-\d{2}-\d{2}/.exec(textOf(data.closedDate) || textOf(data.date))?.[0] ?? null;

/**
 * Falls through only where a figure is missing or unusable, so an expected amount of 0 stands. The
 * day's cash revenue is the last resort.
 */
export const expectedCashOf = (data: DayData): number | null =>
  firstFigure(data.expectedCashCents, detailOf(data).expectedCashCents, data.cashRevenueCents);

/**
 * Null where neither place has a figure, which lets the report tell unknown tips from tips of 0.
 */
export const totalTipsOf = (data: DayData): number | null =>
  firstFigure(data.totalTipsCents, detailOf(data).totalTipsCents);
