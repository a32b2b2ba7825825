import { now } from '../platform/clock.ts';
import { messageOf } from '../platform/errorMessage.ts';
import { printDueAlong } from '../printing/kitchen/dueCopies.ts';
import { kitchenRunOfTwo } from '../printing/kitchen/kitchenRun.ts';
import { loadKitchenOrder } from '../printing/kitchen/loadKitchenOrder.ts';
import { markSplitPaidOff, unitsLeftFor } from '../printing/kitchen/paidPart.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { finishEarlierMoves } from '../tables/transfer/sentMoves.ts';
import { maybeAutoPrintRemoteTicketDelta } from './remoteTicketPrint.ts';

/** What the kitchen has got, or has still to get, of a ticket whose guests or dishes came from other tables. */
export async function followMovesTo(ticket: OrderRecord): Promise<void> {
  if (!(await unitsLeftFor(ticket)).size) return;
  // What this register has moved, it notes itself.
  await finishEarlierMoves();
  for (const from of (await unitsLeftFor(ticket)).keys())
    await kitchenRunOfTwo(from, ticket.id, async (source, run) => {
      const units = (await unitsLeftFor(ticket)).get(from) ?? [];
      await markSplitPaidOff(source, units, { key: null, since: now(), childOrderId: run, haveMoved: true });
      await printDueAlong({ ...ticket, run }, null);
    });
}

/** Another register has taken guests to another table. Never fails. */
export async function receiveMove(orderId: string): Promise<void> {
  try {
    const ticket = await loadKitchenOrder(orderId);
    if (ticket) await followMovesTo(ticket);
  } catch (error) {
    console.warn('[autoPrint] move not followed:', messageOf(error));
  }
  await maybeAutoPrintRemoteTicketDelta(orderId);
}
