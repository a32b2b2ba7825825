import { now } from '../../platform/clock.ts';
import { fieldsOf, recordsOf } from '../../platform/outsideData.ts';
import { knowKitchen } from '../../printing/kitchen/coursePrint.ts';
import { dueOf, isFromEarlierRun, moveDue, settleDue } from '../../printing/kitchen/dueLines.ts';
import { offerDueLines } from '../../printing/kitchen/dueOffers.ts';
import { readRecords } from '../../printing/kitchen/kitchenRecords.ts';
import { kitchenRun } from '../../printing/kitchen/kitchenRun.ts';
import { markSubsetPrinted } from '../../printing/kitchen/printedLines.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import type { OfflineQueueEntry } from '../../service/queue/offlineQueueEntry.ts';
import { isWaiting, useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { isParkEntry } from '../../service/queue/ticketSaves.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { savedTicketIdOf } from '../../unsent/waitingTicketSave.ts';
import { settleChangedMeanwhile, tellOtherTickets } from './changedMeanwhile.ts';
import { firedCoursesOfPark, printParkedTicket, ticketWithout } from './parkPrint.ts';

/** Writes that the service has taken since the register started. */
const delivered = new Set<string>();

/** Somebody has given up a write that waited: the kitchen gets nothing of it. One that was refused may still be sent. */
export function forgetGivenUpWrites(): void {
  useOfflineQueueStore.subscribe((now, before) => {
    if (now.queue.length + now.failed.length >= before.queue.length + before.failed.length) return;
    for (const entry of [...before.queue, ...before.failed])
      if (!isWaiting(entry.id) && !delivered.has(entry.id))
        void settleDue(savedTicketIdOf(entry) ?? entry.id, entry.id);
  });
}

/**
 * A save that has waited has reached the service. What others did meanwhile is put right before the save leaves the queue, and
 * the kitchen gets what it brought.
 */
export async function followReplayedPark(entry: OfflineQueueEntry, answer: unknown): Promise<void> {
  delivered.add(entry.id);
  const answered = answer as OrderRecord | null;
  if (!answered?.id) return;
  // Before a payment the ticket becomes what the guest pays, whatever others did.
  const { ticketBefore: before } = entry;
  const saved = before ? await settleChangedMeanwhile(answered, entry.id) : answered;
  void printReplayedPark(entry, saved).catch((error) => console.warn('[Park] Nachdruck:', error));
  const { orderId, customerCardTabId } = fieldsOf(entry.data);
  if (isParkEntry(entry) && !orderId && !customerCardTabId) await tellOtherTickets(saved);
}

/** For a new ticket staff were told to see to the kitchen themselves, unless the power went before anybody could tell them. */
async function printReplayedPark(entry: OfflineQueueEntry, saved: OrderRecord): Promise<void> {
  const isPart = !!fieldsOf(entry.data).fromSplitTicketId;
  if (!isPart && !isParkEntry(entry)) return;
  await readRecords();
  await moveDue(entry.id, saved);
  // A part that was paid here is no news here: from now on there is a record of it.
  if (isPart) await kitchenRun(saved.id, (run) => markSubsetPrinted(run, [], saved.items));
  if (!isParkEntry(entry)) return;
  // Right after the start it would print all courses at once.
  await knowKitchen();
  // The answer may be that of the first send, which got lost then.
  const readAt = entry.createdAt + now() - serviceNow();
  const note = (await dueOf(saved.id)).find(({ key }) => key === entry.id);
  if (!note) return;
  if (!savedTicketIdOf(entry)) {
    // The notice is still open, and whoever reads it tells the kitchen.
    return isFromEarlierRun(saved.id, note) ? offerDueLines(saved.id) : undefined;
  }
  const { ticketBefore: before } = entry;
  const sent = recordsOf(fieldsOf(entry.data).items) as OrderLine[];
  const park = { saved, saveKey: entry.id, loaded: ticketWithout(note.lines, saved, before), before, sent, readAt };
  await printParkedTicket(park, await firedCoursesOfPark(park));
}
