import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import type { ESCPOSBuilder } from '../../printing/escposBuilder.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { type PrinterConfig, usePrinterStore } from '../../printing/printerStore.ts';
import { tellPrintFailure } from '../../printing/printerTrouble.ts';
import { useAuthStore } from '../../session/authStore.ts';

/** The printer for slips; an alert says when there is none. */
export function slipPrinter(): PrinterConfig | null {
  const { getReceiptPrinter, selectedPrinter } = usePrinterStore.getState();
  const printer = getReceiptPrinter() ?? selectedPrinter;
  const { t } = useLanguageStore.getState();
  if (!printer) showAlert(t('error'), t('no_printer'));
  return printer;
}

/** Prints a slip on the receipt printer. Without one, and when it fails, staff read so; the answer tells whether it went. */
export async function printSlip(build: () => ESCPOSBuilder, printer = slipPrinter()): Promise<boolean> {
  if (!printer) return false;
  try {
    await PrinterManager.printRaw(printer, build().toBuffer());
    return true;
  } catch (error) {
    tellPrintFailure(error);
    return false;
  }
}

/** Whose slip it is. */
export const slipBusinessName = (): string => useAuthStore.getState().user?.restaurant?.name ?? '';
