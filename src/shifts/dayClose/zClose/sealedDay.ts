import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { ask } from '../../../platform/ask.ts';
import { fieldsOf } from '../../../platform/outsideData.ts';
import { isDayCloseLock, useRegisterStatusStore } from '../../../session/registerStatusStore.ts';
import { useShiftStore } from '../../shiftStore.ts';
import { printReport } from '../dayPrint.ts';
import { mergeZReportData } from '../report/mergeZReportData.ts';
import { reloadShownVisit } from '../visit/dayCloseVisit.ts';
import { loadSummaryForClose } from '../visit/daySummary.ts';
import { zServerSealedCountDespiteNoCount } from '../zCloseRules.ts';
import { type ZCloseRecord, zCloseRecord } from './zCloseRecord.ts';

const STATUS_TIMEOUT_MS = 3000;

/** Whether a close without answer has sealed the day after all; null while nobody can say. */
export async function wasSealed({ wasDayClosed, summary: before }: ZCloseRecord): Promise<boolean | null> {
  const [status, summary] = await Promise.all([
    useRegisterStatusStore
      .getState()
      .refresh(STATUS_TIMEOUT_MS)
      .catch(() => null),
    loadSummaryForClose(),
  ]);
  const isNowClosed = status !== null && isDayCloseLock(status) && !wasDayClosed;
  // Each close begins a day with an id of its own.
  const isAnotherDay = before !== null && summary !== null && before.id !== summary.id;
  if (isNowClosed || isAnotherDay) return true;
  return status && (summary || !before) ? false : null;
}

/** What prints: the sealed figures, else those from right before the close with the count as it was sent. */
function reportOf({ answer, summary, at, body }: ZCloseRecord) {
  const { data, basis, reason } = mergeZReportData(answer, summary, new Date(at));
  const count = answer ? {} : { cashCounted: body.cashCounted, cashCountCents: body.actualCashCents };
  return { basis, data: { ...data, ...count, printBasis: basis, printBasisReason: reason } };
}

/** Whether there is something to print: a report of zeros would be false. */
const canPrint = ({ answer, summary }: ZCloseRecord): boolean => !!(answer || summary);

/** Answers whether no paper is missing: also when the register has no printer. */
async function printZReport(record: ZCloseRecord): Promise<boolean> {
  if (!canPrint(record)) return false;
  const { at, head, recycler } = record;
  try {
    await printReport({ type: 'Z', ...reportOf(record), at, head, recycler });
    return true;
  } catch (error) {
    console.warn('[Z] Bericht nicht gedruckt:', error);
    return false;
  }
}

/** Says how the close went. A report that did not print can be printed again from here, and nowhere else. */
async function tellSealed(record: ZCloseRecord, isPrinted: boolean): Promise<'print' | 'done'> {
  const { t } = useLanguageStore.getState();
  const { body, answer } = record;
  const state = body.cashCounted ? 'counted' : 'not_counted';
  const paragraphs = [
    t('close_success'),
    !body.cashCounted && t('dayclose_no_count_done'),
    zServerSealedCountDespiteNoCount(answer, state) && t('dayclose_no_count_server_old'),
    !isPrinted && t('print_failed'),
  ];
  const text = paragraphs.filter(Boolean).join('\n\n');
  const done = { label: 'OK', kind: 'cancel', answers: 'done' } as const;
  if (isPrinted || !canPrint(record)) return ask(t('success'), text, [done]);
  // A tap beside it would throw the report away.
  return ask(t('success'), text, [done, { label: t('print_retry'), answers: 'print' }], false);
}

/** Prints the report of a day that is sealed, and tells staff. Completes when they are done with it. */
export async function finishClose(record: ZCloseRecord): Promise<void> {
  const isPrinted = await printZReport(record);
  if (isPrinted) void zCloseRecord.change(() => null);
  useShiftStore.getState().reset();
  const { answer, body } = record;
  if (zServerSealedCountDespiteNoCount(answer, body.cashCounted ? 'counted' : 'not_counted')) {
    const { cashCountCents, differenceCents } = fieldsOf(answer);
    const figures = { cashCountCents, differenceCents };
    console.error('[Z] ohne Zählung abgeschlossen, Server hat eine Zählung versiegelt', figures);
  }
  const told = tellSealed(record, isPrinted);
  await reloadShownVisit();
  await printOnWish(record, told);
}

/** The same for one that an earlier run left: nothing prints by itself. */
export const offerReport = (record: ZCloseRecord): Promise<void> => printOnWish(record, tellSealed(record, false));

async function printOnWish(record: ZCloseRecord, told: Promise<'print' | 'done'>): Promise<void> {
  let answer = await told;
  while (answer === 'print' && !(await printZReport(record))) answer = await tellSealed(record, false);
  await zCloseRecord.change(() => null);
}
