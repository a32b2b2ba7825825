import { messageOf } from '../../platform/errorMessage.ts';
import { withdrawToast } from '../../platform/notices.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { type PrinterConfig, usePrinterStore } from '../../printing/printerStore.ts';
import { PRINTER_FAILURE, tellPrintFailure } from '../../printing/printerTrouble.ts';
import { lastReceiptSettings } from '../../printing/receiptSettings.ts';
import { useAuthStore } from '../../session/authStore.ts';
import type { SaleSuccessInfo } from '../saleSuccess.ts';
import { useAfterSaleStore } from './afterSaleStore.ts';
import { readSoldOrder } from './readSoldOrder.ts';
import { type SaleDrawer, waitForDrawerJob } from './saleDrawer.ts';

async function printSaleReceipt(orderId: string, printer: PrinterConfig, sale: SaleSuccessInfo, drawer: SaleDrawer) {
  const { businessCustomerName } = useAfterSaleStore.getState();
  const { user } = useAuthStore.getState();
  const { voucherRemainingCents, invoiceNumber, vPointsRedeemed, customerCardLines } = sale;
  try {
    await waitForDrawerJob(drawer);
    const [order, receiptSettings] = await Promise.all([readSoldOrder(orderId, sale.sold), lastReceiptSettings()]);
    // A pulse that is still on its way must not get a second one behind it.
    const allowDrawer = drawer.isReady && !drawer.opened;
    await PrinterManager.printReceipt(printer, order, {
      businessName: user?.restaurant?.name || 'Restaurant',
      receiptSettings,
      allowDrawer,
      businessCustomerName,
      staffName: user?.name ?? null,
      voucherRemainingCents: voucherRemainingCents ?? null,
      invoiceNumber: invoiceNumber ?? null,
      vPointsRedeemed: vPointsRedeemed ?? null,
      customerCardLines: customerCardLines ?? null,
    });
    if (allowDrawer) drawer.leftToReceipt = true;
    withdrawToast(PRINTER_FAILURE);
    if (useAfterSaleStore.getState().sale === sale) useAfterSaleStore.setState({ receiptPrinted: true });
  } catch (error) {
    console.warn('Receipt print failed:', messageOf(error));
    tellPrintFailure(error);
  }
}

/** Prints the receipt of the sale whose receipt options are open. Each call prints one. */
export async function handleReceiptPrint(): Promise<void> {
  const { receiptOrderId, sale, drawer } = useAfterSaleStore.getState();
  const printer = usePrinterStore.getState().getReceiptPrinter();
  if (!receiptOrderId || !sale || !drawer || !printer) return;
  const printing = printSaleReceipt(receiptOrderId, printer, sale, drawer);
  drawer.printing = Promise.all([drawer.printing, printing]);
  useAfterSaleStore.setState({ isPrinting: true });
  await printing;
  if (useAfterSaleStore.getState().sale === sale) useAfterSaleStore.setState({ isPrinting: false });
}
