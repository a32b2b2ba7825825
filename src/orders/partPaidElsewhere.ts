import { after, now, sleep } from '../platform/clock.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { businessName, printKitchenForPaidSplitPart } from '../printing/kitchen/coursePrint.ts';
import { printDueAlong } from '../printing/kitchen/dueCopies.ts';
import { hasKitchenPrinter } from '../printing/kitchen/kitchenPrinters.ts';
import { unitsOf, withoutIds } from '../printing/kitchen/kitchenRecord.ts';
import { kitchenRunOfTwo } from '../printing/kitchen/kitchenRun.ts';
import { printOrderedElsewhere } from '../printing/kitchen/lackingLines.ts';
import { loadKitchenOrder } from '../printing/kitchen/loadKitchenOrder.ts';
import { wasMissed } from '../printing/kitchen/othersPrint.ts';
import { markSplitPaidOff } from '../printing/kitchen/paidPart.ts';
import {
  followOrder,
  getLackingLines,
  getPrintedSnapshot,
  markItemsPrinted,
} from '../printing/kitchen/printedLines.ts';
import { linesWithin, unprintedAgainst } from '../printing/kitchen/printedUnits.ts';
import { courseOf } from '../printing/layouts/courses.ts';
import { usePrinterStore } from '../printing/printerStore.ts';
import { isKitchenHandled } from '../printing/printMemories.ts';
import { getAutoPrintChannelEnabled } from '../printing/printSwitches.ts';
import { courseOfKey } from '../service/orders/lineUnits.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { serviceNow } from '../service/serviceClock.ts';
import { useAuthStore } from '../session/authStore.ts';
import { hasPendingSplitSettle } from '../unsent/split/pendingSettles.ts';
import { maybeAutoPrintRemoteTicketDelta } from './remoteTicketPrint.ts';

/** The ticket is without the part a moment after the sale, unless the other register has lost its line. */
const SETTLED_MS = 4000;

async function readTicket(orderId: string, part: OrderRecord): Promise<{ ticket: OrderRecord | null; isOff: boolean }> {
  const read = async () => {
    const ticket = await loadKitchenOrder(orderId);
    return { ticket, isOff: (ticket?.updatedAt ?? '') > (part.createdAt ?? '') };
  };
  const first = await read();
  return first.isOff ? first : sleep(SETTLED_MS).then(read);
}

const AGAIN_MS = 15000;

const lookAgain = (part: OrderRecord): void =>
  void after(AGAIN_MS, () => {
    if (useAuthStore.getState().isLoggedIn) void printPartPaidElsewhere(part);
  });

/**
 * A guest has paid dishes apart at a register without printers. What the kitchen has not got of them comes out now: it was to
 * wait with them, and nobody calls their course any more, or it has not heard of them yet. Never fails.
 */
export async function printPartPaidElsewhere(part: OrderRecord): Promise<void> {
  const { id, fromSplitTicketId: from, items } = part;
  if (!from || !hasKitchenPrinter(usePrinterStore.getState().printers)) return;
  try {
    if (!(await getAutoPrintChannelEnabled('quindle'))) return;
    // Paid here: the steps after the sale print it.
    if (isKitchenHandled(id) || (await hasPendingSplitSettle(from))) return;
    const read = await readTicket(from, part).catch((error) => {
      console.warn('[autoPrint] ticket of a part not readable:', messageOf(error));
    });
    if (!read) return lookAgain(part);
    const { ticket: order, isOff } = read;
    await kitchenRunOfTwo(id, from, async (run, ticket) => {
      if (!order || (await getPrintedSnapshot(run))) return;
      const printed = await getPrintedSnapshot(ticket);
      // While such a ticket still lists the part, it brings it out itself.
      if (!printed && !(isOff && (await wasMissed(order)))) return;
      const readAt = now();
      if (isOff) {
        await followOrder(ticket, order, readAt);
        const paid = withoutIds(unitsOf(items));
        const since = Date.parse(part.createdAt ?? '') + now() - serviceNow();
        const outcome = await markSplitPaidOff(ticket, paid, { key: id, since, childOrderId: run });
        await printDueAlong({ ...part, run }, id);
        // The other register may have died before it took the part off: the same dishes on the ticket may be those of the part.
        const alike = linesWithin((await getPrintedSnapshot(ticket)) ?? {}, await getLackingLines(run, items));
        const reprintBon = outcome === 'rebased' && alike.length > 0;
        await printOrderedElsewhere({ ...part, run, reprintBon }, readAt);
        return;
      }
      // The kitchen has each course as a whole or not at all.
      const called = [...(order.firedCourses ?? []), ...Object.keys(printed ?? {}).map(courseOfKey)];
      const waiting = { ...part, run, items: (items ?? []).filter((line) => !called.includes(courseOf(line))) };
      const restaurantName = businessName();
      const paid = { order: waiting, originalOrderId: ticket, restaurantName, dueKey: 'part', readAt };
      const isSeenTo = await printKitchenForPaidSplitPart(paid);
      // The ticket may list the part for hours, and then nobody can tell its dishes from others.
      if (!isSeenTo && !unprintedAgainst(printed, items).length) await markItemsPrinted(run, items, readAt);
    });
    // The same dish may have been ordered once more meanwhile.
    if (isOff) await maybeAutoPrintRemoteTicketDelta(from);
  } catch (error) {
    console.warn('[autoPrint] part paid elsewhere failed:', messageOf(error));
  }
}
