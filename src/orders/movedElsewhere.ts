import { messageOf } from '../platform/errorMessage.ts';
import { kitchenRunOfTwo } from '../printing/kitchen/kitchenRun.ts';
import { loadKitchenOrder } from '../printing/kitchen/loadKitchenOrder.ts';
import { ordersLeftFor, takePrintedAlong } from '../printing/kitchen/printedLines.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { finishEarlierMoves } from '../tables/transfer/sentMoves.ts';
import { maybeAutoPrintRemoteTicketDelta } from './remoteTicketPrint.ts';

/** What the kitchen has got of a ticket whose guests, or some of their dishes, came from other tables. */
export async function followMovesTo(ticket: OrderRecord): Promise<void> {
  if (!(await ordersLeftFor(ticket)).length) return;
  // What this register has moved, it notes itself.
  await finishEarlierMoves();
  for (const from of await ordersLeftFor(ticket))
    await kitchenRunOfTwo(from, ticket.id, (source, target) => takePrintedAlong(source, target, ticket));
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
