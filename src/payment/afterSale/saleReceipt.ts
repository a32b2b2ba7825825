import { messageOf } from '../../platform/errorMessage.ts';
import { withdrawToast } from '../../platform/notices.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { type PrinterConfig, usePrinterStore } from '../../printing/printerStore.ts';
import { PRINTER_FAILURE, tellPrintFailure } from '../../printing/printerTrouble.ts';
import { lastReceiptSettings } from '../../printing/receiptSettings.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { type AfterSale, useAfterSaleStore } from './afterSaleStore.ts';
import { readSoldOrder } from './readSoldOrder.ts';
import { waitForDrawerJob } from './saleDrawer.ts';

async function printSaleReceipt(sale: AfterSale, printer: PrinterConfig): Promise<void> {
  const { user } = useAuthStore.getState();
  const { orderId, drawer, businessCustomerName } = sale;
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

/** Prints the receipt of a sale, of the last one when none is named. Each call prints one. */
export async function handleReceiptPrint(sale = useAfterSaleStore.getState().sale): Promise<void> {
  const printer = usePrinterStore.getState().getReceiptPrinter();
  if (!sale || !printer) return;
  const { drawer } = sale;
  const printing = printSaleReceipt(sale, printer);
  drawer.printing = Promise.all([drawer.printing, printing]);
  const show = (isPrinting: boolean) => {
    if (useAfterSaleStore.getState().sale === sale) useAfterSaleStore.setState({ isPrinting });
  };
  show(true);
  await printing;
  show(false);
}
