import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { abandonedDue, dueOf, moveDue, noteCounted, noteUncounted } from './dueLines.ts';
import type { KitchenRun } from './kitchenRun.ts';
import { loadKitchenOrder } from './loadKitchenOrder.ts';
import { markSplitPaidOff, UNCOUNTED } from './printedLines.ts';

/** Reads an order. What is due of it lies under its own id from then on, should the service have given it one since. */
export async function loadOwing(orderId: string): Promise<OrderRecord | null> {
  const order = await loadKitchenOrder(orderId);
  if (order) await moveDue(orderId, order.id);
  return order;
}

/**
 * The power may have gone before the register learned which order a save had opened. Whoever prints for a ticket has to know
 * what is due of it; what nobody can tell now may be on it.
 */
export async function findOwingOrders(ticketId: KitchenRun): Promise<void> {
  for (const [orderId, notes] of await abandonedDue())
    if (notes.some(({ key }) => key === orderId))
      await loadOwing(orderId).catch(async (error) => {
        console.warn('[Küchenbon] Bestellung unbekannt:', messageOf(error));
        if (statusOf(error) !== 404) await noteCounted(orderId, ticketId);
      });
  await uncountDue(ticketId);
}

/** It has turned out that due lines are on this order, whose record counts them as printed. */
export async function uncountDue(orderId: KitchenRun): Promise<void> {
  const counted = (await dueOf(orderId)).filter(({ countedOn }) => countedOn?.includes(orderId));
  for (const { key, lines } of counted) {
    const units = Object.entries(aggregate(lines)).map(([line, qty]) => ({ key: line, qty }));
    await markSplitPaidOff(orderId, units, { key: UNCOUNTED + key, since: now(), childOrderId: null });
  }
  if (counted.length) await noteUncounted(orderId);
}

/**
 * The due lines of an order that its record must not count: a run that prints them is still to come. Ask before any of its
 * lines count as printed by others.
 */
export async function stillToPrint(orderId: KitchenRun): Promise<OrderLine[]> {
  await findOwingOrders(orderId);
  return (await dueOf(orderId)).filter(({ by }) => by !== 'print').flatMap(({ lines }) => lines);
}
