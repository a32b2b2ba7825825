import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showToast } from '../../platform/notices.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { usePrinterStore } from '../../printing/printerStore.ts';
import { lastReceiptSettings } from '../../printing/receiptSettings.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { ORDER_FRESH_TIMEOUT_MS } from '../../service/orders/ordersStore.ts';
import { isWaiting } from '../../service/queue/offlineQueueStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import type { SoldOrder } from '../saleSuccess.ts';
import { useAfterSaleStore } from './afterSaleStore.ts';
import { waitForDrawer } from './saleDrawer.ts';

/** The order as the service has it; while it cannot be asked, as this register knows it. */
async function readSoldOrder(orderId: string, { order, queuedAs }: SoldOrder): Promise<OrderRecord> {
  // The service may know the order already, but not its payment.
  if (queuedAs && isWaiting(queuedAs)) return order;
  try {
    const { data } = await api.get<OrderRecord | null>(`/pos/orders/${encodeURIComponent(orderId)}`, {
      params: { lang: useLanguageStore.getState().language },
      timeout: ORDER_FRESH_TIMEOUT_MS,
    });
    if (data?.id) return data;
  } catch (error) {
    console.warn('[POS] Bon aus der Buchung gedruckt:', messageOf(error));
  }
  return order;
}

/** Prints the receipt of the sale whose receipt options are open. Each call prints one. */
export async function handleReceiptPrint(): Promise<void> {
  const { receiptOrderId, sale, drawer, businessCustomerName } = useAfterSaleStore.getState();
  const printer = usePrinterStore.getState().getReceiptPrinter();
  if (!receiptOrderId || !sale || !drawer || !printer) return;
  const { user } = useAuthStore.getState();
  const { voucherRemainingCents, invoiceNumber, vPointsRedeemed, customerCardLines } = sale;
  try {
    await waitForDrawer(drawer);
    const [order, receiptSettings] = await Promise.all([
      readSoldOrder(receiptOrderId, sale.sold),
      lastReceiptSettings(),
    ]);
    await PrinterManager.printReceipt(printer, order, {
      businessName: user?.restaurant?.name || 'Restaurant',
      receiptSettings,
      allowDrawer: !drawer.opened,
      businessCustomerName,
      staffName: user?.name ?? null,
      voucherRemainingCents: voucherRemainingCents ?? null,
      invoiceNumber: invoiceNumber ?? null,
      vPointsRedeemed: vPointsRedeemed ?? null,
      customerCardLines: customerCardLines ?? null,
    });
    if (useAfterSaleStore.getState().sale === sale) useAfterSaleStore.setState({ receiptPrinted: true });
  } catch (error) {
    console.warn('Receipt print failed:', messageOf(error));
    showToast(useLanguageStore.getState().t('print_failed'), { error: true });
  }
}
