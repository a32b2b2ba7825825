import type { Translate } from '../../i18n/languageStore.ts';
import { formatPrintDateTime, formatPrintTime } from '../../i18n/printLocale.ts';
import { formatChf } from '../../money.ts';
import { buildSettings } from '../../platform/buildSettings.ts';
import { type Fields, fieldsOf, recordsOf, textOf } from '../../platform/outsideData.ts';
import type { ReportLine } from '../../printing/reportLines.ts';
import { paidWithName } from '../../shop/paymentType.ts';
import { cardBrandSection, fulfillmentSection } from '../dayClose/report/daySections.ts';
import { centsOf, figureOf } from '../dayClose/report/figures.ts';
import { createPen, type Pen } from '../dayClose/report/reportPen.ts';

interface ShiftXReport {
  /** As the service answers the end of a shift. */
  report: unknown;
  restaurantName: string;
  /** Columns. */
  width: number;
  tPrint: Translate;
  locale: string;
  money?: (cents: number) => string;
}

const RULE: ReportLine = { kind: 'separator', char: '=' };
const THIN_RULE: ReportLine = { kind: 'separator', char: '-' };
const BLANK: ReportLine = { kind: 'blank' };
const center = (text: string): ReportLine => ({ kind: 'center', text });

function dateOf(value: unknown): Date | null {
  const date = new Date(textOf(value));
  return Number.isNaN(date.getTime()) ? null : date;
}

/** "2h 15min" */
function duration(value: unknown): string {
  const minutes = centsOf(value);
  return `${Math.floor(minutes / 60)}h ${minutes % 60}min`;
}

const labelled = (label: string, count: unknown): string => `${label} (${centsOf(count)})`;

/** A heading with a line for each row; nothing without rows. */
const list = (pen: Pen, titleKey: string, lines: ReportLine[]): ReportLine[] =>
  lines.length > 0 ? [BLANK, { kind: 'title', text: pen.t(titleKey) }, ...lines] : [];

function breakLine({ startedAt, endedAt, durationMin, reason }: Fields, index: number, t: Translate, locale: string) {
  const timeOf = (value: unknown) => {
    const date = dateOf(value);
    return date ? formatPrintTime(date, locale) : '...';
  };
  const length = durationMin === undefined || durationMin === null ? t('zr_open') : `${centsOf(durationMin)}min`;
  const why = textOf(reason) && ` (${textOf(reason)})`;
  return `${index + 1}. ${timeOf(startedAt)}-${timeOf(endedAt)}  ${length}${why}`;
}

function paymentLines(pen: Pen, entries: unknown): ReportLine[] {
  return recordsOf(entries).flatMap(({ name, count, amountCents, tipCents }) => [
    pen.columns(labelled(paidWithName(textOf(name) || '?', pen.t), count), pen.money(centsOf(amountCents))),
    ...(centsOf(tipCents) > 0 ? [pen.columns(`  ${pen.t('zr_tip')}:`, pen.money(centsOf(tipCents)))] : []),
  ]);
}

interface Row {
  count: number;
  totalCents: number;
}

/** The rows of a section and their total. */
function sectionLines<Item extends Row>(
  pen: Pen,
  section: (Row & { rows: Item[] }) | null,
  labelOf: (row: Item) => string,
): ReportLine[] {
  if (!section) return [];
  const line = (label: string, { count, totalCents }: Row) =>
    pen.columns(labelled(label, count), pen.money(totalCents));
  return [...section.rows.map((row) => line(labelOf(row), row)), line(pen.t('zr_total'), section)];
}

function cashLines(pen: Pen, cash: Fields): ReportLine[] {
  const amount = (key: string, value: unknown) => pen.field(key, pen.money(centsOf(value)));
  const lines = [
    ...pen.section('xr_sec_cash'),
    amount('xr_opening_cash', cash.openingCashCents),
    amount('xr_cash_revenue', cash.cashRevenueCents),
    amount('xr_card_revenue', cash.cardRevenueCents),
  ];
  // A difference says nothing without the amount that was counted.
  if ((cash.closingCashCents ?? null) === null) return lines;
  lines.push(amount('xr_closing_cash', cash.closingCashCents));
  if ((cash.differenceCents ?? null) === null) return lines;
  const difference = figureOf(cash.differenceCents) ?? 0;
  return [...lines, pen.field('xr_cash_difference', (difference >= 0 ? '+' : '') + pen.money(difference))];
}

/** The report of one person's shift. Whatever the service leaves out, it prints. */
export function buildShiftXReportLines({
  report: document,
  restaurantName,
  tPrint: t,
  locale,
  money = formatChf,
}: ShiftXReport): ReportLine[] {
  const report = fieldsOf(document);
  const [shift, timing, orders] = [report.shift, report.timing, report.orders].map(fieldsOf) as [
    Fields,
    Fields,
    Fields,
  ];
  const pen = createPen(t, money);
  const moment = (value: unknown) => {
    const date = dateOf(value);
    return date ? formatPrintDateTime(date, locale) : '';
  };
  const invoicePending = centsOf(report.invoicePendingCents);
  const note = textOf(shift.closingNote);
  return [
    { kind: 'center', text: restaurantName, bold: true },
    center(buildSettings().webHost),
    RULE,
    { kind: 'headline', text: t('xr_title'), size: 'tall' },
    center(t('xr_no_fiscal')),
    THIN_RULE,
    pen.field('xr_staff', textOf(shift.staffName) || t('zr_staff_unknown')),
    pen.field('xr_shift_id', textOf(shift.id).slice(0, 8)),
    pen.field('xr_start', moment(shift.startedAt)),
    ...(shift.endedAt ? [pen.field('xr_end', moment(shift.endedAt))] : []),
    pen.field('xr_printed', moment(report.generatedAt)),
    ...pen.section('xr_sec_worktime'),
    pen.field('zr_col_gross', duration(timing.grossDurationMin)),
    pen.field('xr_breaks_total', duration(timing.totalBreakMin)),
    pen.field('zr_col_net', duration(timing.netDurationMin)),
    ...list(
      pen,
      'xr_sec_breaks',
      recordsOf(report.breaks).map((entry, index) => ({ kind: 'text', text: breakLine(entry, index, t, locale) })),
    ),
    ...pen.section('zr_sec_revenue'),
    pen.field('xr_orders', String(centsOf(orders.count))),
    pen.field('xr_gross_revenue', money(centsOf(orders.totalRevenueCents))),
    pen.field('zr_tip', money(centsOf(orders.totalTipCents))),
    ...(invoicePending > 0 ? [pen.field('xr_invoice_pending', money(invoicePending))] : []),
    ...list(pen, 'zr_sec_payments', paymentLines(pen, report.paymentMix)),
    ...list(
      pen,
      'zr_sec_cards',
      sectionLines(pen, cardBrandSection(report, t('zr_card_other')), ({ label }) => label),
    ),
    ...list(
      pen,
      'zr_sec_fulfillment',
      sectionLines(pen, fulfillmentSection(report), ({ labelKey }) => t(labelKey)),
    ),
    ...cashLines(pen, fieldsOf(report.cash)),
    ...(note ? [BLANK, { kind: 'title', text: t('xr_sec_note') } as const, { kind: 'text', text: note } as const] : []),
    RULE,
    center(t('xr_footer_no_fiscal')),
    center(t('xr_footer_dayclose')),
  ];
}
