/*
 * Writes the sections of the day report whose layout goes beyond a few plain fields. Each function
 * gets the pen and either rows already read by the section readers or the raw day data, and
 * returns lines without printing anything. Staff, payment, card and fulfillment lines leave their
 * heading to the caller, whereas cash, recycler and online shop bring their own.
 */
import { formatRate } from '../../../i18n/printLocale.ts';
import type { ReportLine } from '../../../printing/reportLines.ts';
import { paidWithName } from '../../../shop/paymentType.ts';
import { zCashNotCounted } from '../zCloseRules.ts';
import {
  type CardBrandRow,
  expectedCashOf,
  type FulfillmentRow,
  onlineShopOf,
  type PaymentRow,
  type Section,
  STAFF_DETAILS,
  type StaffSection,
} from './daySections.ts';
import { centsOf, type DayData, figureOf, sumOf } from './figures.ts';
import type { Pen } from './reportPen.ts';

/** What the cash recycler held; null where nobody knows. */
export interface RecyclerFigures {
  baselineCents: number | null;
  nowCents: number | null;
  incomeCents: number | null;
}

/**
 * Details are indented below the person's total and shown only above 0. They split the same money
 * in several ways, by kind of order and by means of payment, so they must not be added up.
 */
export const staffLines = (pen: Pen, { rows, totalCents, detailed }: StaffSection): ReportLine[] => [
  pen.columns(pen.t('zr_col_name'), pen.t('zr_col_amount')),
  ...rows.flatMap((row) => [
    pen.columns(row.name, pen.money(row.totalCents)),
    ...STAFF_DETAILS.filter(([field]) => detailed && row[field] > 0).map(([field, key]) =>
      pen.columns(`  ${pen.t(key)}`, pen.money(row[field])),
    ),
  ]),
  pen.field('zr_total', pen.money(totalCents)),
];

/**
 * The table has no total row. The tips are summed over the rows and printed below only when they
 * come to more than 0.
 */
export function paymentLines(pen: Pen, rows: PaymentRow[]): ReportLine[] {
  const tipCents = sumOf(rows, 'tipCents');
  return [
    ...pen.countTable(rows.map((row) => ({ ...row, name: paidWithName(row.name, pen.t) }))),
    ...(tipCents > 0 ? [pen.field('zr_of_which_tip', pen.money(tipCents))] : []),
  ];
}

/** Rows with their count, and the total of both. */
const countedLines = <Row extends { count: number; totalCents: number }>(
  pen: Pen,
  { rows, count, totalCents }: Section<Row>,
  nameOf: (row: Row) => string,
): ReportLine[] =>
  pen.countTable([
    ...rows.map((row) => ({ ...row, name: nameOf(row) })),
    { name: `${pen.t('zr_total')}:`, count, totalCents },
  ]);

/**
 * The total row below the brands covers the rows shown, as does that of the fulfillment table.
 */
export const cardBrandLines = (pen: Pen, section: Section<CardBrandRow>): ReportLine[] =>
  countedLines(pen, section, ({ label }) => label);

export const fulfillmentLines = (pen: Pen, section: Section<FulfillmentRow>): ReportLine[] =>
  countedLines(pen, section, ({ labelKey }) => pen.t(labelKey));

/** What began the day and left the drawer, what should lie in it, what was counted, and the difference, if anybody has. */
export function cashLines(pen: Pen, data: DayData): ReportLine[] {
  const opening = figureOf(data.openingCashCents);
  const purchases = centsOf(data.purchasePayoutCashCents);
  const takenOut = centsOf(data.cashSkimCents);
  const expected = expectedCashOf(data);
  const counted = figureOf(data.cashCountCents);
  // The service's own difference goes first, even when it is 0. Otherwise it is counted less
  // expected, for example 49500 - 50000 = -500, and null if either is unknown.
  const difference =
    figureOf(data.differenceCents) ?? (counted !== null && expected !== null ? counted - expected : null);
  const lines = pen.section('zr_sec_cash');
  if (opening !== null) lines.push(pen.field('register_opening_cash', pen.money(opening)));
  if (takenOut > 0) lines.push(pen.field('zr_cash_taken_out', `-${pen.money(takenOut)}`));
  if (purchases > 0) lines.push(pen.field('zr_cash_purchases', `-${pen.money(purchases)}`));
  if (expected !== null) lines.push(pen.field('zr_cash_expected', pen.money(expected)));
  if (zCashNotCounted(data)) return [...lines, { kind: 'text', text: pen.t('zr_cash_not_counted') }];
  if (counted !== null) lines.push(pen.field('zr_cash_counted', pen.money(counted)));
  // A plus is put before 0 and above; a negative amount gets its sign from the money format.
  if (difference !== null)
    lines.push(pen.field('zr_cash_difference', (difference >= 0 ? '+' : '') + pen.money(difference)));
  return lines;
}

export function recyclerLines(pen: Pen, { baselineCents, nowCents, incomeCents }: RecyclerFigures): ReportLine[] {
  // An unknown amount prints as a dash, so it cannot be mistaken for 0.
  const amount = (cents: number | null) => (cents === null ? '-' : pen.money(cents));
  return [
    ...pen.section('zr_sec_recycler'),
    pen.field('zr_recycler_start', amount(baselineCents)),
    pen.field('zr_recycler_now', amount(nowCents)),
    pen.field('zr_recycler_income', amount(incomeCents)),
  ];
}

export function onlineShopLines(pen: Pen, data: DayData): ReportLine[] {
  const shop = onlineShopOf(data);
  if (!shop) return [];
  // The rate serves the label alone. The commission is printed as the service sent it and not
  // worked out from the rate, so the two are not checked against each other.
  const rate = shop.commissionRatePercent;
  const commission = pen.money(shop.commissionCents);
  return [
    ...pen.section('zr_sec_online'),
    pen.field('zr_online_orders', String(shop.orderCount)),
    pen.field('zr_online_value', pen.money(shop.orderValueCents)),
    pen.columns(`  ${pen.t('zr_online_paid_online')}:`, pen.money(shop.paidOnlineCents)),
    pen.columns(`  ${pen.t('zr_online_paid_store')}:`, pen.money(shop.paidAtStoreCents)),
    rate === null
      ? pen.field('zr_online_commission', commission)
      : pen.columns(pen.t('zr_online_commission_rate', { rate: formatRate(rate) }), commission),
    pen.field('zr_online_payout', pen.money(shop.payoutCents)),
    { kind: 'text', text: pen.t('zr_online_note') },
  ];
}
