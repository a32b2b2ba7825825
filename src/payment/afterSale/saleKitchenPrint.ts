import { useLanguageStore } from '../../i18n/languageStore.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { showAlert } from '../../platform/notices.ts';
import { printKitchenForPaidSplitPart, printKitchenOnPayment } from '../../printing/kitchen/coursePrint.ts';
import type { KitchenOrder } from '../../printing/kitchen/kitchenBonContent.ts';
import { createKitchenFailureReporter } from '../../printing/kitchen/kitchenFailureReporter.ts';
import { computeUnprintedItems, getPrintedSnapshot, markItemsPrinted } from '../../printing/kitchen/printedLines.ts';
import { printKitchenBonsOnly } from '../../printing/orderPrintJobs.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { useAfterSaleStore } from './afterSaleStore.ts';
import { readSoldOrder } from './readSoldOrder.ts';
import { waitForDrawer } from './saleDrawer.ts';

async function printBons(order: KitchenOrder, businessName: string): Promise<void> {
  const report = createKitchenFailureReporter({
    alert: showAlert,
    t: useLanguageStore.getState().t,
    reprint: printKitchenBonsOnly,
  });
  report(order, businessName, await printKitchenBonsOnly(order, businessName));
}

/** The kitchen gets each line of a sale once: a ticket's lines are there already, but for those that came later. */
export async function triggerKitchenPrint(orderId: string): Promise<void> {
  // After the waits below, all of these may be the next guest's.
  const { sale, drawer, paidSplitPart, splitParentId } = useAfterSaleStore.getState();
  const { user } = useAuthStore.getState();
  const restaurantName = user?.restaurant?.name || 'Restaurant';
  useAfterSaleStore.setState({ paidSplitPart: false, splitParentId: null });
  if (!sale || !drawer) return;
  try {
    await waitForDrawer(drawer);
    const sold = await readSoldOrder(orderId, sale.sold);
    const order = { ...sold, staffName: sold.staffName || user?.name || null };
    const lines = order.items ?? [];
    if (paidSplitPart) {
      const done = await printKitchenForPaidSplitPart({ order, originalOrderId: splitParentId, restaurantName });
      if (!done) await markItemsPrinted(order.id, lines);
      return;
    }
    if (await printKitchenOnPayment({ order, restaurantName })) return;
    const hasSnapshot = (await getPrintedSnapshot(order.id)) !== null;
    if (!hasSnapshot && !order.ticketNumber) {
      await printBons(order, restaurantName);
      return;
    }
    const unprinted = await computeUnprintedItems(order.id, lines, lines);
    if (unprinted.length > 0) await printBons({ ...order, items: unprinted, followUpBon: true }, restaurantName);
    await markItemsPrinted(order.id, lines);
  } catch (error) {
    console.warn('Kitchen print failed:', messageOf(error));
  }
}
