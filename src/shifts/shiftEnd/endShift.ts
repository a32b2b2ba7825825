import { useLanguageStore } from '../../i18n/languageStore.ts';
import { ask } from '../../platform/ask.ts';
import { showToast } from '../../platform/notices.ts';
import type { Fields } from '../../platform/outsideData.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { troubleDetails } from '../../printing/printerTrouble.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { NO_REPORT, useShiftStore } from '../shiftStore.ts';
import { buildXReportEscPos } from './xReportPrint.ts';

type Print = () => Promise<void>;

/** Prints the report of a shift that has ended; says so itself where there is nothing to print or to print on. */
function xReportPrint(report: Fields | typeof NO_REPORT, businessName: string): Print | undefined {
  const { t } = useLanguageStore.getState();
  if (report === NO_REPORT) {
    showToast(t('end_shift_print_failed'), { long: true });
    return undefined;
  }
  const { getReceiptPrinter, selectedPrinter } = usePrinterStore.getState();
  const printer = getReceiptPrinter() ?? selectedPrinter;
  if (!printer) {
    showToast(t('end_shift_no_printer'));
    return undefined;
  }
  const paper = buildXReportEscPos(report, businessName);
  return () => PrinterManager.printRaw(printer, paper);
}

/** What keeps it from printing; no text once it is on paper. */
const troubleOf = (print: Print): Promise<string> =>
  print().then(
    () => '',
    (error: unknown) => troubleDetails(error, 'print_failed'),
  );

/** The report is nowhere else: whoever fills in paper can still have it. */
async function offerAgain(print: Print, trouble: string): Promise<void> {
  const { t } = useLanguageStore.getState();
  const isWanted = await ask(
    t('end_shift_print_failed'),
    trouble,
    [
      { label: 'OK', kind: 'cancel', answers: false },
      { label: t('print_retry'), answers: true },
    ],
    false,
  );
  const newTrouble = isWanted && (await troubleOf(print));
  if (newTrouble) await offerAgain(print, newTrouble);
}

/** Ends the shift, prints its report and signs its person out. Answers false when the shift goes on. */
export async function endShift(closingCashCents: number, note: string, onLoggedOut: () => void): Promise<boolean> {
  const { user } = useAuthStore.getState();
  const report = await useShiftStore.getState().endShiftAndPrint(closingCashCents, note);
  if (!report) return false;
  const print = xReportPrint(report, user?.restaurant?.name || user?.location?.name || 'Velnora');
  const trouble = print && (await troubleOf(print));
  onLoggedOut();
  // Somebody else may have taken the register over while it printed.
  if (useAuthStore.getState().user?.id === user?.id) await useAuthStore.getState().logout();
  // Asked before, it would wait until somebody signs in again.
  if (trouble) void offerAgain(print, trouble);
  return true;
}
