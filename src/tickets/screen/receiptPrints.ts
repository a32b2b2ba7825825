import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import type { PrinterConfig } from '../../printing/printerStore.ts';
import { tellPrintFailure } from '../../printing/printerTrouble.ts';
import { lastReceiptSettings, type ReceiptSettings } from '../../printing/receiptSettings.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { soldAt } from '../../service/orders/soldAt.ts';
import { businessOnPaper, slipPrinter } from '../slips.ts';

type Print = (printer: PrinterConfig, settings: ReceiptSettings | null) => Promise<void>;

/** True when it is on paper. */
async function printAgain(settings: ReceiptSettings | null, print: Print): Promise<boolean> {
  const { t } = useLanguageStore.getState();
  const printer = slipPrinter();
  if (!printer) {
    showAlert(t('error'), t('no_printer'));
    return false;
  }
  try {
    await print(printer, settings ?? (await lastReceiptSettings()));
    showToast(t('slip_printed'));
    return true;
  } catch (error) {
    tellPrintFailure(error);
    return false;
  }
}

/** Prints a receipt once more. The drawer stays shut: nobody pays. */
export const doReprintReceipt = (receipt: OrderRecord, known: ReceiptSettings | null): Promise<boolean> =>
  printAgain(known, async (printer, receiptSettings) => {
    const { name, address, phone } = businessOnPaper();
    const { staffName } = receipt;
    const business = { businessName: name || 'Restaurant', address, phone };
    await PrinterManager.printReceipt(printer, receipt, {
      ...business,
      receiptSettings,
      soldAt: soldAt(receipt),
      ...(staffName && { staffName }),
    });
  });

/** Prints it without prices, for whoever gets the goods as a present. */
export const doGiftReceipt = (receipt: OrderRecord, known: ReceiptSettings | null): Promise<boolean> =>
  printAgain(known, async (printer, receiptSettings) => {
    const { name, staffName } = businessOnPaper();
    await PrinterManager.printGiftReceipt(printer, receipt, {
      businessName: name || 'Restaurant',
      receiptSettings,
      staffName,
    });
  });
