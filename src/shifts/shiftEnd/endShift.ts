import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showToast } from '../../platform/notices.ts';
import type { Fields } from '../../platform/outsideData.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { tellPrintFailure } from '../../printing/printerTrouble.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { NO_REPORT, useShiftStore } from '../shiftStore.ts';
import { buildXReportEscPos } from './xReportPrint.ts';

/** Never fails: by now the shift has ended, on paper or not. */
async function printXReport(report: Fields | typeof NO_REPORT, businessName: string): Promise<void> {
  const { t } = useLanguageStore.getState();
  if (report === NO_REPORT) return showToast(t('end_shift_print_failed'), { long: true });
  const { getReceiptPrinter, selectedPrinter } = usePrinterStore.getState();
  const printer = getReceiptPrinter() ?? selectedPrinter;
  if (!printer) return showToast(t('end_shift_no_printer'));
  try {
    await PrinterManager.printRaw(printer, buildXReportEscPos(report, businessName));
  } catch (error) {
    tellPrintFailure(error);
  }
}

/** Ends the shift, prints its report and signs its person out. Answers false when the shift goes on. */
export async function endShift(closingCashCents: number, note: string, onLoggedOut: () => void): Promise<boolean> {
  const { user } = useAuthStore.getState();
  const report = await useShiftStore.getState().endShiftAndPrint(closingCashCents, note);
  if (!report) return false;
  await printXReport(report, user?.restaurant?.name || user?.location?.name || 'Velnora');
  onLoggedOut();
  // Somebody else may have taken the register over while it printed.
  if (useAuthStore.getState().user?.id === user?.id) await useAuthStore.getState().logout();
  return true;
}
