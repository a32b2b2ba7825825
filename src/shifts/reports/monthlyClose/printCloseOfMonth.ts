/*
 * Takes a month from the request to the closing toast: printer check, fetch, print. Each failure
 * ends the run with a message of its own.
 */
import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { showToast } from '../../../platform/notices.ts';
import { fieldsOf, filledText } from '../../../platform/outsideData.ts';
import { usePrinterStore } from '../../../printing/printerStore.ts';
import { tellPrintFailure } from '../../../printing/printerTrouble.ts';
import { api } from '../../../service/api.ts';
import { type MonthlyCloseReport, printMonthlyClose } from './printMonthlyClose.ts';

async function fetchMonthlyClose(month: string): Promise<MonthlyCloseReport | null> {
  // A failed request becomes null, so the caller treats it like an answer without a month.
  const answer = await api.get('/owner/accounting/monthly-close', { params: { month } }).catch(() => null);
  const report = fieldsOf(answer?.data);
  // The month on the paper is the one the service names, not the one that was asked for.
  const ofMonth = filledText(report.month);
  return ofMonth ? { ...report, month: ofMonth } : null;
}

/** Fetches the close of a month, prints it, and says how that went. */
export async function printCloseOfMonth(month: string): Promise<void> {
  const { t } = useLanguageStore.getState();
  const { selectedPrinter } = usePrinterStore.getState();
  if (!selectedPrinter) return showToast(t('monthly_close_no_printer'));
  const report = await fetchMonthlyClose(month);
  if (!report) return showToast(t('monthly_close_load_failed'), { long: true });
  try {
    await printMonthlyClose(report, selectedPrinter);
  } catch (error) {
    // Leaves here, so that the toast of success cannot follow a failure.
    return tellPrintFailure(error);
  }
  showToast(t('monthly_close_printed'));
}
