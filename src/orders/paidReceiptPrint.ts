import { useLanguageStore } from '../i18n/languageStore.ts';
import { buildSettings } from '../platform/buildSettings.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { printReceipt } from '../printing/layouts/receipt.ts';
import { usePrinterStore } from '../printing/printerStore.ts';
import {
  hasReceiptAutoPrinted,
  markReceiptPrintedExternally,
  releaseReceipt,
  tryClaimReceipt,
  wasReceiptPrintedHere,
} from '../printing/printMemories.ts';
import { getReceiptAutoPrintEnabled } from '../printing/printSwitches.ts';
import { fetchReceiptSettings } from '../printing/receiptSettings.ts';
import { api } from '../service/api.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { isOrderClosed, isPaidInShop } from '../service/orders/payable.ts';
import { currentLocation, useAuthStore } from '../session/authStore.ts';

const FROM_OUTSIDE = ['KIOSK', 'QR', 'WEB', 'ONLINE'];

async function reload(order: OrderRecord): Promise<OrderRecord> {
  try {
    const params = { lang: useLanguageStore.getState().language };
    const { data } = await api.get<OrderRecord | null>(`/pos/orders/${encodeURIComponent(order.id)}`, { params });
    return data?.id ? data : order;
  } catch {
    return order;
  }
}

/** Paid, or from a kiosk whose guests pay at the counter with the receipt in hand. */
const isDue = ({ payments, source }: OrderRecord): boolean =>
  !!payments?.length ||
  (source === 'KIOSK' && buildSettings().kioskReceiptUnpaidLocations.includes(currentLocation() ?? ''));

/** Prints the receipt of a paid order from outside, once. Never fails: the order's next event tries again. */
export async function maybeAutoPrintPaidReceipt(order: OrderRecord): Promise<void> {
  if (!order?.id || !FROM_OUTSIDE.includes(order.source ?? '')) return;
  if (hasReceiptAutoPrinted(order.id) || !tryClaimReceipt(order.id)) return;
  try {
    const printer = usePrinterStore.getState().getReceiptPrinter();
    if (!printer || !(await getReceiptAutoPrintEnabled()) || (await wasReceiptPrintedHere(order.id))) return;
    const paid = await reload(order);
    if (isOrderClosed(paid) || !isDue(paid)) return;
    // Paid at a till meanwhile: there, staff print what is asked for.
    if (!order.payments?.length && isPaidInShop(paid)) return;
    const businessName = useAuthStore.getState().user?.restaurant?.name || 'Restaurant';
    await printReceipt(printer, paid, { businessName, receiptSettings: await fetchReceiptSettings() });
    markReceiptPrintedExternally(order.id);
  } catch (error) {
    console.warn('[autoPrint] paid receipt failed:', messageOf(error));
  } finally {
    releaseReceipt(order.id);
  }
}
