import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert } from '../../platform/notices.ts';
import type { ESCPOSBuilder } from '../../printing/escposBuilder.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';

/** Prints a slip on the receipt printer. Without one, and when it fails, an alert says so; the answer tells whether it went. */
export async function printSlip(build: () => ESCPOSBuilder): Promise<boolean> {
  const { getReceiptPrinter, selectedPrinter } = usePrinterStore.getState();
  const { t } = useLanguageStore.getState();
  const printer = getReceiptPrinter() ?? selectedPrinter;
  if (!printer) {
    showAlert(t('error'), t('no_printer'));
    return false;
  }
  try {
    await PrinterManager.printRaw(printer, build().toBuffer());
    return true;
  } catch (error) {
    showAlert(t('error'), `${t('print_failed')}: ${messageOf(error)}`);
    return false;
  }
}
