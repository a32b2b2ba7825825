/*
 * Turns the figures of a register day into paper or screen text. linesOf builds one list of report
 * lines from a job, and both printReport and reportText render that list at the column width of
 * the paper, so screen and paper show the same rows. The head and the time come from the job where
 * it brings them, otherwise from the session and the service clock at the moment of the call. The
 * opening slip does not use these lines and is put together directly with its own builder.
 */
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatDateAndTime, printLocale } from '../../i18n/printLocale.ts';
import { formatChf } from '../../money.ts';
import { textOf } from '../../platform/outsideData.ts';
import { ESCPOSBuilder, PRINT_COLUMNS } from '../../printing/escposBuilder.ts';
import { PrintoutBuilder } from '../../printing/layouts/printoutBuilder.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { type PrinterConfig, usePrinterStore } from '../../printing/printerStore.ts';
import { printText } from '../../printing/printText.ts';
import { type ReportLine, renderLinesToPrinter, renderLinesToText } from '../../printing/reportLines.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { buildDayReportLines } from './report/dayReportLines.ts';
import type { RecyclerFigures } from './report/dayReportSections.ts';
import type { DayData } from './report/figures.ts';
import type { ZReportBasis } from './report/mergeZReportData.ts';

/** Whose report it is, and who made it. */
export interface ReportHead {
  businessName: string;
  businessAddress: string;
  printedBy: string;
}

interface ReportJob {
  type: 'X' | 'Z';
  data: DayData;
  basis?: ZReportBasis;
  head?: ReportHead;
  /** When the day stood like this. */
  at?: number;
  recycler?: RecyclerFigures | undefined;
}

/**
 * The fallbacks use ||, so a name that is present but empty is replaced as well, not just a
 * missing one.
 */
export function currentHead(): ReportHead {
  const { user } = useAuthStore.getState();
  return {
    businessName: user?.restaurant?.name || 'Velnora POS',
    businessAddress: user?.restaurant?.address || '',
    printedBy: user?.name || 'POS',
  };
}

/** Texts and locale of what is printed. */
export function printContext() {
  // Read from the store on each call, so a changed print language already applies to the next
  // printout.
  const { tPrint, printLanguage } = useLanguageStore.getState();
  return { tPrint, locale: printLocale(printLanguage) };
}

/**
 * The defaults apply where a field is undefined: a job without a time is dated with the service
 * clock, one without a head with the user signed in now.
 */
const linesOf = ({ type, data, basis, head = currentHead(), at = serviceNow(), recycler }: ReportJob): ReportLine[] =>
  buildDayReportLines({
    type,
    data,
    basis,
    width: PRINT_COLUMNS,
    ...printContext(),
    now: new Date(at),
    ...head,
    recycler,
  });

/** The report as its paper would read, for the screen. */
export const reportText = (job: ReportJob): string => renderLinesToText(linesOf(job), PRINT_COLUMNS).join('\n');

/**
 * Prints the report of a register day and leaves a copy with the service. Answers with the printer, if there is one; rejects
 * when that does not take the job.
 */
export async function printReport(job: ReportJob): Promise<PrinterConfig | null> {
  // Without a printer nothing is rendered or archived, and the null tells the caller to show the
  // text instead.
  const { selectedPrinter } = usePrinterStore.getState();
  if (!selectedPrinter) return null;
  // The archive entry needs the name and the time outside the rendered lines, so both defaults are
  // settled here too.
  const { type, data, head = currentHead(), at = serviceNow() } = job;
  const builder = new ESCPOSBuilder().init();
  renderLinesToPrinter(builder, linesOf(job), PRINT_COLUMNS);
  // Awaited before the archive call, so a rejected print ends the function and no copy is filed
  // for it.
  await PrinterManager.printRaw(selectedPrinter, builder.feed(3).cut().toBuffer());
  // Not awaited, so the caller gets its answer without waiting for the archive. A day without a
  // report number is filed under its type and UTC date, such as X-2026-03-01.
  void PrinterManager.archiveReceipt({
    ...(data.id ? { dailyCloseId: String(data.id) } : {}),
    receiptType: type === 'Z' ? 'Z_REPORT' : 'X_REPORT',
    receiptNumber: `${type}-${textOf(data.reportNumber) || new Date(at).toISOString().slice(0, 10)}`,
    content: data,
    staffName: head.printedBy,
  });
  return selectedPrinter;
}

/** The slip that lies in the drawer with the opening cash. */
export async function printOpeningReport(openingCashCents: number): Promise<void> {
  const { selectedPrinter } = usePrinterStore.getState();
  if (!selectedPrinter) return;
  const { businessName, printedBy } = currentHead();
  const slip = new PrintoutBuilder()
    .init()
    .align('center')
    .boldLine(businessName)
    .separator('=')
    .boldLine(printText('register_opening_report'), 'large')
    .separator('=')
    .align('left')
    .field('receipt_date', formatDateAndTime(new Date(serviceNow()), printContext().locale))
    .field('register_opened_by', printedBy)
    .field('register_opening_cash', formatChf(openingCashCents))
    .separator('=')
    .feed(3)
    .cut();
  await PrinterManager.printRaw(selectedPrinter, slip.toBuffer());
}
