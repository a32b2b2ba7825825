import { useLanguageStore } from '../../i18n/languageStore.ts';
import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { askAnybody } from '../../platform/notices.ts';
import { businessName } from '../../printing/kitchen/coursePrint.ts';
import { dueOf, isFromEarlierRun, letGoOfDue, settleDue } from '../../printing/kitchen/dueLines.ts';
import type { KitchenOrder } from '../../printing/kitchen/kitchenBonContent.ts';
import { printForKitchen } from '../../printing/kitchen/kitchenBonRun.ts';
import { kitchenRun } from '../../printing/kitchen/kitchenRun.ts';
import { getPrintedSnapshot, markItemsPrinted } from '../../printing/kitchen/printedLines.ts';
import { PrinterManager } from '../../printing/printerManager.ts';
import { printerLabel, usePrinterStore } from '../../printing/printerStore.ts';
import { receiptFailure } from '../../printing/printerTrouble.ts';
import {
  hasReceiptAutoPrinted,
  holdOrderPrints,
  isKitchenHandled,
  markKitchenPrintedExternally,
  markReceiptPrintedExternally,
  waitForAutoPrint,
  wasReceiptPrintedHere,
} from '../../printing/printMemories.ts';
import { lastReceiptSettings } from '../../printing/receiptSettings.ts';
import type { OrderScalars } from '../../service/orders/orderMerge.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { useOrdersStore } from '../../service/orders/ordersStore.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { loadFreshOrderForPrint } from './freshOrder.ts';
import { classifyOrderStatus } from './orderAction.ts';

/** Under which the lines of an accepted order are due until the kitchen has them. */
export const ACCEPT_DUE_KEY = 'accept';

const alertFailure = (message: string): void => askAnybody(useLanguageStore.getState().t('print_failed'), message);

/** Nothing where this register has printed the order on its arrival. */
const printBons = (order: KitchenOrder, readAt: number): Promise<void> =>
  kitchenRun(order.id, async (run) => {
    if (isKitchenHandled(order.id) || (await getPrintedSnapshot(order.id))) {
      await settleDue(order.id, ACCEPT_DUE_KEY);
      return;
    }
    // An automatic print may have begun when the power went: then this may be the second bon.
    const isBegun = (await dueOf(run)).some((note) => isFromEarlierRun(run, note));
    await printForKitchen({
      order: { ...order, run, reprintBon: order.reprintBon || isBegun },
      businessName: businessName(),
      dueKey: ACCEPT_DUE_KEY,
      record: async () => {
        markKitchenPrintedExternally(order.id);
        await markItemsPrinted(run, order.items, readAt);
      },
    });
  });

async function printCustomerReceipt(order: OrderRecord): Promise<void> {
  const { printers, selectedPrinter, getReceiptPrinter } = usePrinterStore.getState();
  const printer = printers.length ? getReceiptPrinter() : selectedPrinter;
  if (!printer) return;
  const { location } = useAuthStore.getState().user ?? {};
  const [address, phone] = [location?.address ?? '', location?.phone ?? ''];
  const receiptSettings = await lastReceiptSettings();
  try {
    await PrinterManager.printReceipt(printer, order, {
      businessName: businessName(),
      address,
      phone,
      receiptSettings,
    });
  } catch (error) {
    console.warn('[Bestellung annehmen] Beleg:', order.id, messageOf(error));
    askAnybody(...receiptFailure([printerLabel(printer)], () => void printCustomerReceipt(order)));
  }
  markReceiptPrintedExternally(order.id);
}

/**
 * Prints the kitchen's bons and the customer's receipt of an order that was accepted here, as far as the automatic printing
 * has not. Answers false when the order turns out to be cancelled: then it prints nothing.
 */
export async function printAcceptedOrder(
  order: OrderRecord,
  answer: OrderScalars | null,
  { mayBePrinted }: { mayBePrinted: boolean },
): Promise<boolean> {
  const { printers, selectedPrinter } = usePrinterStore.getState();
  if (!printers.length && !selectedPrinter) return true;
  const { id } = order;
  // The news of the accept may have started a print that does not come to anything.
  await waitForAutoPrint(id);
  const isReceiptTaken = hasReceiptAutoPrinted(id);
  const letGo = holdOrderPrints(id);
  try {
    const readAt = now();
    const fresh = await loadFreshOrderForPrint(order, answer, {
      fetchFull: () => useOrdersStore.getState().fetchOrderFull(id),
      log: (message, details) => console.warn('[Bestellung annehmen] Bon', id, message, details),
    });
    if (classifyOrderStatus('accept', fresh.status) === 'other') return false;
    const isReceiptOut = isReceiptTaken || (await wasReceiptPrintedHere(id));
    // The guest does not wait for the kitchen's printer.
    await Promise.all([
      printers.length && printBons({ ...fresh, reprintBon: mayBePrinted }, readAt),
      !isReceiptOut && printCustomerReceipt(fresh),
    ]);
  } catch (error) {
    letGoOfDue(id, ACCEPT_DUE_KEY);
    alertFailure(messageOf(error));
  } finally {
    letGo();
  }
  return true;
}
