import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { formatPrintDay, printLocale } from '../../../i18n/printLocale.ts';
import { ask } from '../../../platform/ask.ts';
import { localDay } from '../../../platform/localDay.ts';
import { showAlert, showToast } from '../../../platform/notices.ts';
import { textOf } from '../../../platform/outsideData.ts';
import { surely } from '../../../platform/surely.ts';
import { usePrinterStore } from '../../../printing/printerStore.ts';
import { printReport } from '../dayPrint.ts';
import { closedDayOf } from '../report/daySections.ts';
import type { DayData } from '../report/figures.ts';
import { mergeZReportData } from '../report/mergeZReportData.ts';
import type { DayCloseState } from '../visit/dayCloseState.ts';
import { reloadShownVisit, sinceDateOf } from '../visit/dayCloseVisit.ts';
import { zServerSealedCountDespiteNoCount } from '../zCloseRules.ts';
import { lastSealed, noteTold, type SealedDay } from './zCloseRecord.ts';

/** What prints: the sealed figures, else those from right before the close with the count as it was sent. */
function reportOf({ answer, summary, at, body }: SealedDay) {
  const { data, basis, reason } = mergeZReportData(answer, summary, new Date(at));
  const count = answer ? {} : { cashCounted: body.cashCounted, cashCountCents: body.actualCashCents };
  return { basis, data: { ...data, ...count, printBasis: basis, printBasisReason: reason } };
}

/** What the day came to, as its paper tells it. */
export const figuresOf = (day: SealedDay): DayData => reportOf(day).data;

/** The service's clock and the register's may differ by so much. */
const CLOCKS_DIFFER_MS = 60_000;

/** The day that was closed last, if that was done from here: another register may have opened and closed one since. */
export function closedResultOf(state: DayCloseState): SealedDay | null {
  const { lastSealed: day } = state;
  if (!day || !canPrint(day)) return null;
  const closedAt = Date.parse(textOf(day.answer?.closedAt)) || day.at;
  return Date.parse(sinceDateOf(state) ?? '') <= closedAt + CLOCKS_DIFFER_MS ? day : null;
}

/** Whether there is something to print: a report of zeros would be false. */
export const canPrint = ({ answer, summary }: SealedDay): boolean => !!(answer || summary);

/** Answers whether no paper is missing: also when the register has no printer. */
async function printZReport(day: SealedDay): Promise<boolean> {
  if (!canPrint(day)) return false;
  const { at, head, recycler } = day;
  try {
    await printReport({ type: 'Z', ...reportOf(day), at, head, recycler });
  } catch (error) {
    console.warn('[Z] Bericht nicht gedruckt:', error);
    return false;
  }
  void noteTold(day);
  return true;
}

/** What there is to say of a day that is closed. */
function paragraphsOf({ answer, body }: SealedDay): string[] {
  const { t } = useLanguageStore.getState();
  const paragraphs = [t('close_success')];
  // It had been closed before: whether the cash was counted is that close's business.
  if (answer?.resealedEmptyClose === true) return paragraphs;
  if (!body.cashCounted) paragraphs.push(t('dayclose_no_count_done'));
  if (zServerSealedCountDespiteNoCount(answer, body.cashCounted ? 'counted' : 'not_counted')) {
    const { cashCountCents, differenceCents } = answer;
    const figures = { cashCountCents, differenceCents };
    console.error('[Z] ohne Zählung abgeschlossen, Server hat eine Zählung versiegelt', figures);
    paragraphs.push(t('dayclose_no_count_server_old'));
  }
  return paragraphs;
}

/** "31.12.2026": also for a day that was closed after midnight. */
export function dayNameOf({ answer, summary, at }: SealedDay): string {
  const begun = Date.parse(textOf(summary?.sinceDate)) || at;
  const day = closedDayOf(answer ?? {}) ?? localDay(new Date(begun));
  return formatPrintDay(day, printLocale(useLanguageStore.getState().language));
}

type Wish = 'print' | 'done';

/** With a key for its button, it offers the report. Who does without can still print it later. */
function tell(day: SealedDay, more?: string, printKey?: string): Promise<Wish> {
  const { t } = useLanguageStore.getState();
  const text = [...paragraphsOf(day), more].filter(Boolean).join('\n\n');
  const done = { label: 'OK', answers: 'done' } as const;
  if (!printKey || !canPrint(day)) return ask<Wish>(t('success'), text, [done]);
  const print = { label: t(printKey), answers: 'print' } as const;
  return ask<Wish>(t('success'), text, [{ ...done, kind: 'cancel' }, print], false);
}

const tellUnprinted = (day: SealedDay): Promise<Wish> =>
  tell(day, useLanguageStore.getState().t('print_failed'), 'print_retry');

async function printOnWish(day: SealedDay, told: Promise<Wish>): Promise<void> {
  let wish = await told;
  while (wish === 'print' && !(await printZReport(day))) wish = await tellUnprinted(day);
  await noteTold(day);
}

/** Prints the report of the day that was just closed, and tells staff. Completes when they are done with it. */
export async function finishClose(day: SealedDay): Promise<void> {
  const isPrinted = await printZReport(day);
  const [done = '', ...more] = paragraphsOf(day);
  if (isPrinted && !more.length) {
    showToast(done);
    return reloadShownVisit();
  }
  const told = isPrinted ? tell(day) : tellUnprinted(day);
  await reloadShownVisit();
  await printOnWish(day, told);
}

/** Tells of a close that staff have not heard of, if there is one, and offers its report: nothing prints by itself. */
export async function tellEarlierClose(): Promise<boolean> {
  const day = await surely(lastSealed.read);
  if (!day || day.isTold) return false;
  const { t } = useLanguageStore.getState();
  void reloadShownVisit();
  await printOnWish(day, tell(day, `${t('zr_closed_day')}: ${dayNameOf(day)}`, 'close_print'));
  return true;
}

/** Prints it at last, or once more. */
export async function printLastSealed(): Promise<void> {
  const { t } = useLanguageStore.getState();
  const day = await surely(lastSealed.read);
  if (!usePrinterStore.getState().selectedPrinter) return showAlert(t('error'), t('no_printer'));
  if (day && !(await printZReport(day))) showAlert(t('error'), t('print_failed'));
}
