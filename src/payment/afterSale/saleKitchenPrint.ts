import { lastKnownTicket } from '../../cart/loaded/loadedTicketBase.ts';
import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { businessName, printKitchenForPaidSplitPart } from '../../printing/kitchen/coursePrint.ts';
import { printDueAlong } from '../../printing/kitchen/dueCopies.ts';
import type { KitchenOrder } from '../../printing/kitchen/kitchenBonContent.ts';
import { printForKitchen } from '../../printing/kitchen/kitchenBonRun.ts';
import { named } from '../../printing/kitchen/kitchenRecord.ts';
import { type InRun, type KitchenRun, kitchenRunOfTwo } from '../../printing/kitchen/kitchenRun.ts';
import { printLacking } from '../../printing/kitchen/lackingLines.ts';
import { takeDueOfPart } from '../../printing/kitchen/paidPart.ts';
import { getPrintedSnapshot, markItemsPrinted, markSubsetPrinted } from '../../printing/kitchen/printedLines.ts';
import { linesWithin, unprintedAgainst } from '../../printing/kitchen/printedUnits.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import { useAuthStore } from '../../session/authStore.ts';
import type { SoldOrder } from '../saleSuccess.ts';
import { useAfterSaleStore } from './afterSaleStore.ts';
import { readSoldOrder } from './readSoldOrder.ts';
import { waitForDrawerJob } from './saleDrawer.ts';

interface KitchenSale {
  sold: SoldOrder;
  order: InRun<KitchenOrder>;
  dueKey: string;
  readAt: number;
}

/** Its ticket's lines were cooked with the ticket, but for courses that nobody has called; what came later is new. */
async function printSplitPart(
  { sold, order, dueKey, readAt }: KitchenSale,
  originalOrderId: KitchenRun | null,
): Promise<void> {
  const { run } = order;
  const restaurantName = businessName();
  const ticket = lastKnownTicket(originalOrderId);
  if (originalOrderId) await takeDueOfPart(originalOrderId, run, sold.loaded?.items ?? [], dueKey, ticket);
  await printDueAlong(order, dueKey);
  const ofTicket = aggregate(sold.loaded?.items ?? order.items);
  const part = { ...order, items: linesWithin(ofTicket, order.items) };
  const items = unprintedAgainst(ofTicket, order.items);
  const heldCourses = sold.loaded?.heldCourses;
  const paid = { order: part, originalOrderId, heldCourses, restaurantName, dueKey, readAt };
  if (!(await printKitchenForPaidSplitPart(paid))) await markItemsPrinted(run, part.items, readAt);
  if (!items.length) return;
  await printForKitchen({
    order: { ...order, items, followUpBon: true },
    businessName: restaurantName,
    dueKey,
    record: (printed) => markSubsetPrinted(run, printed, order.items),
  });
}

/** An order from outside that somebody had accepted is in the kitchen already. */
const isInKitchen = ({ order, sold }: KitchenSale): boolean =>
  !order.ticketNumber && !!sold.loaded?.wasAccepted && !['KIOSK', 'QR'].includes(order.source ?? '');

async function printSale(sale: KitchenSale): Promise<void> {
  const { sold, dueKey, readAt } = sale;
  const { loaded } = sold;
  // While the service cannot be asked, only the ticket as it was loaded tells the ids of its lines.
  const order = { ...sale.order, items: named(sale.order.items ?? [], loaded?.items) };
  // Somebody may have parked more of the ticket meanwhile, and has printed it there.
  const others = unprintedAgainst(aggregate(loaded?.added), order.items);
  if (isInKitchen(sale) && !(await getPrintedSnapshot(order.run)))
    return void (await markItemsPrinted(order.run, order.items, readAt));
  await printLacking(order, {
    by: 'payment',
    dueKey,
    readAt,
    before: order.ticketNumber ? loaded : undefined,
    // What came from outside was never printed because somebody had saved it.
    loaded: order.ticketNumber ? { ...(loaded ?? order), items: others } : loaded ? undefined : null,
  });
}

/** The kitchen gets each line of a sale once: a ticket's lines are there already, but for those that came later. */
export async function triggerKitchenPrint(orderId: string): Promise<void> {
  // After the waits below, all of these may be the next guest's.
  const { sale, drawer, paidSplitPart, splitParentId } = useAfterSaleStore.getState();
  const staffName = useAuthStore.getState().user?.name;
  useAfterSaleStore.setState({ paidSplitPart: false, splitParentId: null });
  if (!sale || !drawer) return;
  const { sold } = sale;
  const dueKey = sold.dueKey ?? orderId;
  try {
    await waitForDrawerJob(drawer);
    // A part of a bill is behind a print of its ticket that is under way.
    await kitchenRunOfTwo(orderId, splitParentId ?? orderId, async (run, ticket) => {
      const readAt = now();
      const read = await readSoldOrder(orderId, sold);
      const order = { ...read, run, staffName: read.staffName || staffName || null };
      const kitchenSale = { sold, order, dueKey, readAt };
      await (paidSplitPart ? printSplitPart(kitchenSale, splitParentId ? ticket : null) : printSale(kitchenSale));
    });
  } catch (error) {
    console.warn('Kitchen print failed:', messageOf(error));
  }
}
