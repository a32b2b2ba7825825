import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showToast } from '../../platform/notices.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { troubleText } from '../../printing/printerTrouble.ts';
import { lastReceiptSettings } from '../../printing/receiptSettings.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useAfterSaleStore } from './afterSaleStore.ts';
import { readSoldOrder } from './readSoldOrder.ts';
import { waitForDrawerJob } from './saleDrawer.ts';

/** Prints a receipt without prices for the last sale. Each call prints one. */
export async function handleGiftReceiptPrint(): Promise<void> {
  // After the waits below, this may be the next guest's.
  const { sale } = useAfterSaleStore.getState();
  const { user } = useAuthStore.getState();
  if (!sale) return;
  const printer = usePrinterStore.getState().getReceiptPrinter();
  if (!printer) {
    showToast(useLanguageStore.getState().t('no_printer'), { error: true });
    return;
  }
  try {
    await waitForDrawerJob(sale.drawer);
    const [order, receiptSettings] = await Promise.all([readSoldOrder(sale.orderId, sale.sold), lastReceiptSettings()]);
    if (!order.ticketNumber && !order.orderNumber) throw new Error('without a number it proves nothing');
    const businessName = user?.restaurant?.name || 'Restaurant';
    await PrinterManager.printGiftReceipt(printer, order, {
      businessName,
      receiptSettings,
      staffName: user?.name ?? null,
    });
  } catch (error) {
    console.warn('Gift receipt print failed:', messageOf(error));
    showToast(troubleText(error, 'print_failed'), { error: true });
  }
}
