import { now } from '../platform/clock.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { businessName, printKitchenForPaidSplitPart } from '../printing/kitchen/coursePrint.ts';
import { hasKitchenPrinter } from '../printing/kitchen/kitchenPrinters.ts';
import { kitchenRunOfTwo } from '../printing/kitchen/kitchenRun.ts';
import { loadKitchenOrder } from '../printing/kitchen/loadKitchenOrder.ts';
import { getPrintedSnapshot } from '../printing/kitchen/printedLines.ts';
import { courseOf } from '../printing/layouts/courses.ts';
import { usePrinterStore } from '../printing/printerStore.ts';
import { isKitchenHandled } from '../printing/printMemories.ts';
import { getAutoPrintChannelEnabled } from '../printing/printSwitches.ts';
import { courseOfKey } from '../service/orders/lineUnits.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { hasPendingSplitSettle } from '../unsent/split/pendingSettles.ts';

/**
 * A guest has paid dishes apart at a register without printers, and the kitchen was still to wait with them: nobody calls
 * their course any more, so the register that prints for others brings them out. Never fails.
 */
export async function printPartPaidElsewhere(part: OrderRecord): Promise<void> {
  const { id, fromSplitTicketId: from } = part;
  if (!from || !hasKitchenPrinter(usePrinterStore.getState().printers)) return;
  try {
    if (!(await getAutoPrintChannelEnabled('quindle'))) return;
    // Paid here: the steps after the sale print it.
    if (isKitchenHandled(id) || (await hasPendingSplitSettle(from))) return;
    await kitchenRunOfTwo(id, from, async (run, ticket) => {
      const printed = await getPrintedSnapshot(ticket);
      if (!printed || (await getPrintedSnapshot(run))) return;
      // The kitchen has each course as a whole or not at all.
      const called = [
        ...((await loadKitchenOrder(ticket))?.firedCourses ?? []),
        ...Object.keys(printed).map(courseOfKey),
      ];
      const items = (part.items ?? []).filter((line) => !called.includes(courseOf(line)));
      const readAt = now();
      const order = { ...part, run, items };
      const restaurantName = businessName();
      await printKitchenForPaidSplitPart({ order, originalOrderId: ticket, restaurantName, dueKey: 'part', readAt });
    });
  } catch (error) {
    console.warn('[autoPrint] part paid elsewhere failed:', messageOf(error));
  }
}
