/*
 * Lays out the close of a month as a receipt, prints it and then archives the report. The write
 * functions append to one shared PrintoutBuilder, so the order of their calls in monthlyClosePaper
 * is the order on the paper. The figures are untyped data from the service and are converted where
 * they are used. Sections that are lists vanish when they are empty, while the revenue and
 * reconciliation figures stand as zero.
 */
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { PAPER_LOCALE } from '../../../i18n/printLocale.ts';
import { amountOf, wholeCents } from '../../../money.ts';
import { type Fields, fieldsOf, recordsOf, textOf } from '../../../platform/outsideData.ts';
import { PRINT_COLUMNS } from '../../../printing/escposBuilder.ts';
import { PrintoutBuilder } from '../../../printing/layouts/printoutBuilder.ts';
import { PrinterManager } from '../../../printing/printerManager.ts';
import type { PrinterConfig } from '../../../printing/printerStore.ts';
import { type ReportLine, renderLinesToPrinter } from '../../../printing/reportLines.ts';
import { serviceNow } from '../../../service/serviceClock.ts';
import { useAuthStore } from '../../../session/authStore.ts';
import { paymentLines } from '../../dayClose/report/dayReportSections.ts';
import { taxRows } from '../../dayClose/report/daySections.ts';
import { createPen } from '../../dayClose/report/reportPen.ts';
import { taxLines } from '../../dayClose/report/taxLines.ts';
import { formatCHF } from '../figureTexts.ts';

/** The accounting figures of a month, as the service sends them. */
export interface MonthlyCloseReport extends Fields {
  /** "2026-11". */
  month: string;
}

const money = (cents: unknown): string => formatCHF(wholeCents(cents));
/**
 * Adds only the plus, as a negative text brings its own minus: 0 gives "+CHF 0.00", and -1250
 * stays "CHF -12.50". The text must be made from the same value, or sign and figure could
 * disagree.
 */
const signed = (value: unknown, text: string): string => (amountOf(value) >= 0 ? '+' : '') + text;

/** "November 2026"; the text as it came when it names no month. */
function monthName(month: string): string {
  // A time without a zone is read as local, so the date stays in its month wherever the device is.
  // "2026-13" gives an invalid date and is returned unchanged.
  const date = new Date(`${month}-01T12:00:00`);
  return Number.isNaN(date.getTime())
    ? month
    : date.toLocaleDateString(PAPER_LOCALE, { month: 'long', year: 'numeric' });
}

function creationTime(): string {
  // The parts are read in the device's time zone. Day and month carry no leading zero, as in
  // "5.3.2026".
  const time = new Date(serviceNow());
  const day = `${time.getDate()}.${time.getMonth() + 1}.${time.getFullYear()}`;
  return `${day}, ${time.toLocaleTimeString(PAPER_LOCALE, { hour: '2-digit', minute: '2-digit' })}`;
}

/** Writes a label of the screen's language with a colon, and its value at the right margin. */
type Field = (key: string, value: string) => void;

function writeRevenue(paper: PrintoutBuilder, field: Field, basis: Fields): void {
  const { t } = useLanguageStore.getState();
  paper.separator().boldLine(t('mz_revenue'));
  field('mz_gross_total', money(basis.totalRevenueCents));
  field('mz_orders', String(Math.round(amountOf(basis.orderCount))));
  field('mz_avg_order', money(basis.avgOrderCents));
  field('mz_cash', money(basis.cashRevenueCents));
  field('mz_card_digital', money(basis.cardRevenueCents));
  // The tip has a line only when there is one, unlike the figures above, which are printed even as
  // zero.
  if (wholeCents(basis.tipCents) > 0) field('mz_tip', money(basis.tipCents));
}

/** The tables are those of the day reports. */
const writeTable = (paper: PrintoutBuilder, lines: ReportLine[]): void =>
  renderLinesToPrinter(paper, lines, PRINT_COLUMNS);

function writePayments(paper: PrintoutBuilder, basis: Fields): void {
  const { t } = useLanguageStore.getState();
  // Brings the records into the shape that paymentLines takes. A type without a name becomes "?",
  // so its amount still appears on the paper.
  const payments = recordsOf(basis.paymentBreakdown).map(({ name, count, amountCents }) => ({
    name: textOf(name) || '?',
    count: amountOf(count),
    totalCents: wholeCents(amountCents),
    tipCents: 0,
  }));
  // Returns before the heading is written, so that an empty breakdown leaves no bare title behind.
  if (!payments.length) return;
  paper.separator().boldLine(t('mz_payment_types'));
  writeTable(paper, paymentLines(createPen(t, formatCHF), payments));
}

function writeTaxes(paper: PrintoutBuilder, basis: Fields): void {
  const { t } = useLanguageStore.getState();
  const taxes = taxRows(basis);
  // Checked ahead of the separator for the same reason as in writePayments.
  if (!taxes) return;
  paper.separator().boldLine(t('mz_vat'));
  writeTable(paper, taxLines(createPen(t, formatCHF), taxes, PRINT_COLUMNS));
}

function writeDailyCloses(paper: PrintoutBuilder, field: Field, closes: Fields): void {
  const { t } = useLanguageStore.getState();
  const list = recordsOf(closes.list);
  if (!list.length) return;
  paper.separator().boldLine(`${t('mz_daily_z')} (${list.length})`);
  for (const { date, totalRevenueCents } of list) paper.columns(textOf(date), money(totalRevenueCents));
  // This is the service's own total, not a sum of the lines above it.
  field('mz_daily_z_total', money(closes.totalRevenueCents));
}

/** Whether the sales of the month and its day closes tell the same. */
function writeReconciliation(paper: PrintoutBuilder, field: Field, reconciliation: Fields): void {
  const { t } = useLanguageStore.getState();
  const { revenueDeltaCents, orderCountDelta, daysWithRevenue, daysClosed, missingCloseDays } = reconciliation;
  // Written for every report, even an empty one, whose deltas then read "+CHF 0.00" and "+0".
  paper.separator().boldLine(t('mz_recon'));
  field('mz_delta_revenue', signed(revenueDeltaCents, money(revenueDeltaCents)));
  field('mz_delta_orders', signed(orderCountDelta, String(amountOf(orderCountDelta))));
  field('mz_days_revenue', String(amountOf(daysWithRevenue)));
  field('mz_days_closed', String(amountOf(daysClosed)));
  // Anything but a list counts as no missing days, and the line is left out.
  const missing = Array.isArray(missingCloseDays) ? missingCloseDays.map(textOf) : [];
  if (missing.length) paper.line(`${t('mz_missing_z')}: ${missing.join(', ')}`);
}

/** The close of a month on paper, in the language of the screen: it is for the owner who stands there. */
function monthlyClosePaper(report: MonthlyCloseReport, printedBy: string): PrintoutBuilder {
  const { t } = useLanguageStore.getState();
  const { restaurantName, name, address } = fieldsOf(report.location);
  // The first name with any text wins: that of the report, then that of the signed-in user's
  // restaurant, then the fixed one.
  const businessName =
    textOf(restaurantName) || textOf(useAuthStore.getState().user?.restaurant?.name) || 'Velnora POS';
  const paper = new PrintoutBuilder().init().align('center').boldLine(businessName);
  // Bound to this paper, so the paper and the field passed to a write function must belong
  // together.
  const field: Field = (key, value) => void paper.columns(`${t(key)}:`, value);
  // Names the location only where it differs from the business, so that the same name does not
  // stand there twice.
  if (textOf(name) && textOf(name) !== businessName) paper.line(textOf(name));
  if (textOf(address)) paper.line(textOf(address));
  // The heading is centred up to the end of this chain; the fields and tables that follow start at
  // the left.
  paper.separator('=').boldLine(t('mz_title'), 'large').line(monthName(report.month)).separator('=').align('left');
  field('mz_month', report.month);
  field('mz_created_at', creationTime());
  field('mz_printed_by', printedBy);
  const basis = fieldsOf(report.ordersBasis);
  writeRevenue(paper, field, basis);
  writePayments(paper, basis);
  writeTaxes(paper, basis);
  writeDailyCloses(paper, field, fieldsOf(report.dailyCloses));
  writeReconciliation(paper, field, fieldsOf(report.reconciliation));
  // The feed moves the last lines past the cutter before the paper is cut.
  return paper.separator('=').feed(3).cut();
}

/** Prints it and leaves a copy with the service. Rejects when the printer does not take it. */
export async function printMonthlyClose(report: MonthlyCloseReport, printer: PrinterConfig): Promise<void> {
  // Read once before printing, so the paper and the archived copy name the same person even if the
  // user changes meanwhile.
  const staffName = useAuthStore.getState().user?.name || 'POS';
  // Awaited, so a rejection leaves the method here and a sheet that was not printed is not
  // archived.
  await PrinterManager.printRaw(printer, monthlyClosePaper(report, staffName).toBuffer());
  // Not awaited: the caller is done once the paper is out, however long the archive takes. The
  // number comes from the month alone, so a second print of "2026-11" is again "MZ-2026-11".
  void PrinterManager.archiveReceipt({
    receiptType: 'Z_REPORT',
    receiptNumber: `MZ-${report.month}`,
    content: report,
    staffName,
  });
}
