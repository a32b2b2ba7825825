import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import {
  businessName,
  loadKitchenOrder,
  printKitchenForPaidSplitPart,
  printKitchenOnPayment,
} from '../../printing/kitchen/coursePrint.ts';
import { printDueCopies } from '../../printing/kitchen/dueCopies.ts';
import type { KitchenOrder } from '../../printing/kitchen/kitchenBonContent.ts';
import { printForKitchen } from '../../printing/kitchen/kitchenBonRun.ts';
import { kitchenRun } from '../../printing/kitchen/kitchenRun.ts';
import { countLoadedAsPrinted } from '../../printing/kitchen/loadedTicket.ts';
import { copyAsPrinted } from '../../printing/kitchen/printedCopy.ts';
import {
  computeUnprintedItems,
  getPrintedSnapshot,
  markItemsPrinted,
  markSubsetPrinted,
} from '../../printing/kitchen/printedLines.ts';
import { linesWithin, unprintedAgainst } from '../../printing/kitchen/printedUnits.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import { useAuthStore } from '../../session/authStore.ts';
import type { SoldOrder } from '../saleSuccess.ts';
import { useAfterSaleStore } from './afterSaleStore.ts';
import { readSoldOrder } from './readSoldOrder.ts';
import { waitForDrawer } from './saleDrawer.ts';

interface KitchenSale {
  /** The order's id; for one that waits in the queue the key of its booking. */
  orderId: string;
  sold: SoldOrder;
  order: KitchenOrder;
  restaurantName: string;
  dueKey: string;
  readAt: number;
}

const printLines = (
  { order, restaurantName, dueKey, orderId }: KitchenSale,
  change: Partial<KitchenOrder>,
  record?: () => Promise<void>,
) => printForKitchen({ order: { ...order, ...change }, businessName: restaurantName, dueKey, orderId, record });

/** Its ticket's lines were cooked with the ticket, but for courses that nobody has called; what came later is new. */
async function printSplitPart(sale: KitchenSale, originalOrderId: string | null): Promise<void> {
  const { sold, readAt } = sale;
  // One that waits in the queue has no id yet, but its held courses come out all the same.
  const order = { ...sale.order, id: sale.order.id || sale.orderId };
  const ofTicket = aggregate(sold.loaded?.items ?? order.items);
  const part = { ...order, items: linesWithin(ofTicket, order.items) };
  const added = unprintedAgainst(ofTicket, order.items);
  const isDone = await printKitchenForPaidSplitPart({
    ...sale,
    order: part,
    originalOrderId,
    heldCourses: sold.loaded?.heldCourses,
  });
  if (!isDone) await markItemsPrinted(order.id, part.items, readAt);
  if (added.length)
    await printLines(sale, { items: added, followUpBon: true }, () => markSubsetPrinted(order.id, added, order.items));
}

/** An order from outside that somebody had accepted is in the kitchen already. */
const isInKitchen = ({ order, sold }: KitchenSale): boolean =>
  !order.ticketNumber && !!sold.loaded?.wasAccepted && !['KIOSK', 'QR'].includes(order.source ?? '');

/** The order with its dishes named as this register has printed them. */
async function namedAsPrinted({ order, sold }: KitchenSale): Promise<KitchenOrder> {
  if (sold.queuedAs) return order;
  const copy = await copyAsPrinted(order, await getPrintedSnapshot(order.id), () => loadKitchenOrder(order.id));
  return { ...order, items: copy.items ?? null };
}

async function printSale(read: KitchenSale): Promise<void> {
  const { loaded } = read.sold;
  const { id, ticketNumber } = read.order;
  if (isInKitchen(read) && !(await getPrintedSnapshot(id))) return markItemsPrinted(id, read.order.items, read.readAt);
  if (loaded && ticketNumber) {
    await countLoadedAsPrinted(read.order, loaded, { ownKey: read.dueKey, readAt: read.readAt });
    await printDueCopies(read.order);
  }
  const sale = { ...read, order: await namedAsPrinted(read) };
  const { order, readAt } = sale;
  if (await printKitchenOnPayment(sale)) return;
  const record = () => markItemsPrinted(id, order.items, readAt);
  const hasSnapshot = (await getPrintedSnapshot(id)) !== null;
  if (hasSnapshot || ticketNumber) {
    const items = await computeUnprintedItems(id, order.items, order.items);
    await printLines(sale, { items, followUpBon: true }, record);
  } else {
    // Only what came from outside may be loaded again.
    await printLines(sale, {}, loaded && record);
  }
}

/** The kitchen gets each line of a sale once: a ticket's lines are there already, but for those that came later. */
export async function triggerKitchenPrint(orderId: string): Promise<void> {
  // After the waits below, all of these may be the next guest's.
  const { sale, drawer, paidSplitPart, splitParentId } = useAfterSaleStore.getState();
  const staffName = useAuthStore.getState().user?.name;
  const restaurantName = businessName();
  useAfterSaleStore.setState({ paidSplitPart: false, splitParentId: null });
  if (!sale || !drawer) return;
  const { sold } = sale;
  const dueKey = sold.dueKey ?? orderId;
  try {
    await waitForDrawer(drawer);
    await kitchenRun(orderId, async () => {
      const readAt = now();
      const read = await readSoldOrder(orderId, sold);
      const order = { ...read, staffName: read.staffName || staffName || null };
      const kitchenSale = { orderId, sold, order, restaurantName, dueKey, readAt };
      await (paidSplitPart ? printSplitPart(kitchenSale, splitParentId) : printSale(kitchenSale));
    });
  } catch (error) {
    console.warn('Kitchen print failed:', messageOf(error));
  }
}
