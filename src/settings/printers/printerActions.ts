import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { type PrinterConfig, printerLabel, usePrinterStore } from '../../printing/printerStore.ts';
import { troubleDetails } from '../../printing/printerTrouble.ts';

async function testAndTell(printer: PrinterConfig, failedKey: string): Promise<void> {
  const { t } = useLanguageStore.getState();
  try {
    await PrinterManager.testPrint(printer);
    showToast(t('test_sent', { name: printerLabel(printer) }));
  } catch (error) {
    showAlert(t('error'), troubleDetails(error, failedKey));
  }
}

export const handleTestPrint = (printer: PrinterConfig): Promise<void> => testAndTell(printer, 'print_error');

/** On the printer that prints receipts. */
export async function handleReceiptTestPrint(): Promise<void> {
  const { t } = useLanguageStore.getState();
  const printer = usePrinterStore.getState().getReceiptPrinter();
  if (printer) await testAndTell(printer, 'test_print_failed');
  else showAlert(t('error'), t('no_printer_for_test'));
}

export function handleDeletePrinter(printer: PrinterConfig): void {
  const { t } = useLanguageStore.getState();
  showAlert(t('delete'), t('printer_delete_confirm', { name: printerLabel(printer) }), [
    { label: t('cancel'), kind: 'cancel' },
    {
      label: t('delete'),
      kind: 'destructive',
      onPress: () => usePrinterStore.getState().removePrinter(printer.id),
    },
  ]);
}
