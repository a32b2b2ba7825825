import { now } from '../platform/clock.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { dropDue } from '../printing/kitchen/dueLines.ts';
import { kitchenRun } from '../printing/kitchen/kitchenRun.ts';
import { printOrderedElsewhere } from '../printing/kitchen/lackingLines.ts';
import { loadKitchenOrder } from '../printing/kitchen/loadKitchenOrder.ts';
import { markTicketHandledLocally, releaseOrder, tryClaimOrder } from '../printing/printMemories.ts';
import { isCancelled } from './autoPrint.ts';

/**
 * An automatic print that ended with the register runs again, and what may be out already is marked as a copy. Never fails;
 * without an answer of the service, the next connection tries again.
 */
export async function repeatAutoPrint(orderId: string): Promise<void> {
  if (!tryClaimOrder(orderId)) return;
  try {
    await kitchenRun(orderId, async (run) => {
      const readAt = now();
      const order = await loadKitchenOrder(orderId);
      if (!order || isCancelled(order)) return dropDue(orderId);
      await printOrderedElsewhere({ ...order, run }, readAt);
      markTicketHandledLocally(orderId);
    });
  } catch (error) {
    console.warn('[autoPrint] repeat failed:', messageOf(error));
  } finally {
    releaseOrder(orderId);
  }
}
