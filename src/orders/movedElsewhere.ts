import { messageOf } from '../platform/errorMessage.ts';
import { businessName } from '../printing/kitchen/coursePrint.ts';
import { dueLeftFor, isFromEarlierRun, noteDue, takeOffDue } from '../printing/kitchen/dueLines.ts';
import { printForKitchen } from '../printing/kitchen/kitchenBonRun.ts';
import { kitchenRunOfTwo } from '../printing/kitchen/kitchenRun.ts';
import { loadKitchenOrder } from '../printing/kitchen/loadKitchenOrder.ts';
import { markSubsetPrinted, ordersLeftFor, takePrintedAlong } from '../printing/kitchen/printedLines.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { finishEarlierMoves } from '../tables/transfer/sentMoves.ts';
import { maybeAutoPrintRemoteTicketDelta } from './remoteTicketPrint.ts';

/** What a printer owes of dishes comes out for their new table. */
async function printOwed(ticket: OrderRecord): Promise<void> {
  for (const [from, { key }] of await dueLeftFor(ticket))
    await kitchenRunOfTwo(from, ticket.id, async (_source, run) => {
      const [, note] = (await dueLeftFor(ticket)).find(([id, each]) => id === from && each.key === key) ?? [];
      if (!note) return;
      const { lines, isCounted } = note;
      const dueKey = `moved:${key}`;
      // Without waiting in between: the disk never has them under neither ticket, nor under both.
      await Promise.all([
        takeOffDue(from, key, lines),
        noteDue(ticket.id, { key: dueKey, by: 'print', lines, ...(isCounted && { isCounted }) }),
      ]);
      await printForKitchen({
        order: { ...ticket, run, items: lines, reprintBon: isFromEarlierRun(from, note) },
        businessName: businessName(),
        dueKey,
        ...(!isCounted && { record: () => markSubsetPrinted(run, lines, ticket.items) }),
      });
    });
}

/** What the kitchen has got, or has still to get, of a ticket whose guests or dishes came from other tables. */
export async function followMovesTo(ticket: OrderRecord): Promise<void> {
  if (!(await ordersLeftFor(ticket)).length && !(await dueLeftFor(ticket)).length) return;
  // What this register has moved, it notes itself.
  await finishEarlierMoves();
  for (const from of await ordersLeftFor(ticket))
    await kitchenRunOfTwo(from, ticket.id, (source, target) => takePrintedAlong(source, target, ticket));
  await printOwed(ticket);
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
