/*
 * Puts the whole day report together as a list of neutral lines, which the caller renders for
 * printer or screen. The raw day data goes through the section readers first; a reader that finds
 * nothing returns null, and then heading and rows both stay out. The pen, made once for each
 * report, carries the translation and the money format to the helpers. The order of the spreads is
 * the order on the paper. Cash, recycler and online shop appear on a Z report only, since an
 * interim report has no count yet.
 */
import type { Translate } from '../../../i18n/languageStore.ts';
import { formatPrintDate, formatPrintDateTime, formatPrintDay } from '../../../i18n/printLocale.ts';
import { formatChf } from '../../../money.ts';
import { textOf } from '../../../platform/outsideData.ts';
import type { ReportLine } from '../../../printing/reportLines.ts';
import {
  cardBrandLines,
  cashLines,
  fulfillmentLines,
  onlineShopLines,
  paymentLines,
  type RecyclerFigures,
  recyclerLines,
  staffLines,
} from './dayReportSections.ts';
import {
  cardBrandSection,
  closedDayOf,
  fulfillmentSection,
  paymentRows,
  staffSection,
  taxRows,
  totalTipsOf,
} from './daySections.ts';
import { centsOf, type DayData, figureOf } from './figures.ts';
import type { ZReportBasis } from './mergeZReportData.ts';
import { createPen, type Pen } from './reportPen.ts';
import { taxLines } from './taxLines.ts';

/**
 * What a report is built from. The figures in data come from outside and may be incomplete or of
 * the wrong type, so they are read through the helpers and not used directly.
 */
export interface DayReport {
  /** An interim report, or that of the close. */
  type: 'X' | 'Z';
  data: DayData;
  /** Where the figures of a Z report come from. */
  basis?: ZReportBasis | undefined;
  /** Columns. */
  width: number;
  tPrint: Translate;
  locale: string;
  now: Date;
  businessName: string;
  businessAddress?: string;
  printedBy: string;
  recycler?: RecyclerFigures | undefined;
  /**
   * Replaces the usual money format where it is given.
   */
  money?: (cents: number) => string;
}

/**
 * Shared by the head and the end of the report, so it must not be changed in place.
 */
const RULE: ReportLine = { kind: 'separator', char: '=' };

/** The report of a register day. What the service leaves out is left out here too, so that it always prints. */
export function buildDayReportLines(report: DayReport): ReportLine[] {
  const { type, data, basis, recycler } = report;
  const isZ = type === 'Z';
  const pen = createPen(report.tPrint, report.money ?? formatChf);
  const { t } = pen;
  // The two texts passed to the readers stand in for a person without a name and for a card
  // without a known brand.
  const staff = staffSection(data, t('zr_staff_unknown'));
  const payments = paymentRows(data);
  const cards = cardBrandSection(data, t('zr_card_other'));
  const fulfillment = fulfillmentSection(data);
  const taxes = taxRows(data);
  // The note appears if either block is absent, not just when both are. A close-only report that
  // has payments and taxes prints without it.
  const lacksDetails = isZ && basis === 'close-only' && !(payments && taxes);
  return [
    ...headLines(pen, report),
    ...revenueLines(pen, data),
    ...(staff ? [...pen.section('zr_sec_staff'), ...staffLines(pen, staff)] : []),
    ...(payments ? [...pen.section('zr_sec_payments'), ...paymentLines(pen, payments)] : []),
    ...(cards ? [...pen.section('zr_sec_cards'), ...cardBrandLines(pen, cards)] : []),
    ...(fulfillment ? [...pen.section('zr_sec_fulfillment'), ...fulfillmentLines(pen, fulfillment)] : []),
    ...(taxes ? [...pen.section('zr_sec_taxes'), ...taxLines(pen, taxes, report.width)] : []),
    ...reductionLines(pen, data),
    ...(isZ ? cashLines(pen, data) : []),
    ...(isZ && recycler ? recyclerLines(pen, recycler) : []),
    ...guestLines(pen, data),
    ...(isZ ? onlineShopLines(pen, data) : []),
    ...(lacksDetails ? missingDetails(pen) : []),
    RULE,
  ];
}

/**
 * The rest of the report is collected under its own name, which leaves the business name, address
 * and printedBy to be read from there.
 */
function headLines(pen: Pen, { type, data, locale, now, ...report }: DayReport): ReportLine[] {
  const isZ = type === 'Z';
  const title = pen.t(isZ ? 'zr_title_z' : 'zr_title_x');
  const printedAt = formatPrintDateTime(now, locale);
  // An unparsable text gives an invalid date instead of an exception, so the NaN check decides
  // whether the start is known. If it is not, the day of printing stands in, without a time.
  const sinceDate = new Date(textOf(data.sinceDate));
  const isSinceKnown = !Number.isNaN(sinceDate.getTime());
  // A backdated Z report prints a note in place of the from and to fields, so this day is what
  // tells which date it belongs to.
  const closedDay = closedDayOf(data);
  return [
    { kind: 'center', text: report.businessName, bold: true },
    ...(report.businessAddress ? [{ kind: 'center', text: report.businessAddress } as const] : []),
    RULE,
    { kind: 'headline', text: title, size: 'large' },
    RULE,
    { kind: 'title', text: title },
    pen.field('zr_report_no', textOf(data.reportNumber)),
    ...(isZ && closedDay ? [pen.field('zr_closed_day', formatPrintDay(closedDay, locale))] : []),
    ...(isZ && data.backdated === true
      ? [{ kind: 'text', text: pen.t('zr_backdated') } as const]
      : [
          pen.field(
            'zr_report_from',
            isSinceKnown ? formatPrintDateTime(sinceDate, locale) : formatPrintDate(now, locale),
          ),
          pen.field('zr_report_to', isZ ? printedAt : pen.t('zr_open')),
        ]),
    pen.field('zr_created_at', printedAt),
    pen.field('zr_printed_by', report.printedBy),
  ];
}

/**
 * Missing tips print nothing, while tips of 0 print as an amount. Pending invoices appear only
 * above 0.
 */
function revenueLines(pen: Pen, data: DayData): ReportLine[] {
  const tipCents = totalTipsOf(data);
  const invoiceCents = centsOf(data.invoicePendingCents);
  return [
    ...pen.section('zr_sec_revenue'),
    pen.field('zr_total', pen.money(centsOf(data.totalRevenueCents))),
    ...(tipCents === null ? [] : [pen.field('zr_tip', pen.money(tipCents))]),
    ...(invoiceCents > 0 ? [pen.field('zreport_invoice_pending', pen.money(invoiceCents))] : []),
  ];
}

/** Cancellations and discounts. */
function reductionLines(pen: Pen, { cancellationCount, cancellationCents, totalDiscountCents }: DayData): ReportLine[] {
  // One of the two figures is enough, and a reported 0 counts too: a day with 0 cancellations
  // still shows the section, whereas a discount of 0 does not.
  const hasCancellations = figureOf(cancellationCount) !== null || figureOf(cancellationCents) !== null;
  // A function, so the text is formatted only where the section is printed.
  const cancelled = () => pen.countAmount(centsOf(cancellationCount), centsOf(cancellationCents));
  const discountCents = centsOf(totalDiscountCents);
  return [
    ...(hasCancellations ? [...pen.section('zr_sec_cancellations'), pen.field('zr_total', cancelled())] : []),
    ...(discountCents > 0 ? [...pen.section('zr_sec_discounts'), pen.field('zr_total', pen.money(discountCents))] : []),
  ];
}

function guestLines(pen: Pen, { guestCount }: DayData): ReportLine[] {
  // Null means that no guest count was sent; a count of 0 is printed.
  const guests = figureOf(guestCount);
  return guests === null ? [] : [...pen.section('zr_sec_guests'), pen.field('zr_total', String(guests))];
}

/**
 * Stands just above the closing rule, so the reader learns that sections are absent for want of
 * data.
 */
const missingDetails = (pen: Pen): ReportLine[] => [
  { kind: 'separator', char: '-' },
  { kind: 'text', text: pen.t('zr_details_missing') },
];
