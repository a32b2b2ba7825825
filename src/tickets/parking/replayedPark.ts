import { now } from '../../platform/clock.ts';
import { dueOf, letGoOfDue, moveDue } from '../../printing/kitchen/dueLines.ts';
import { offerDueLines } from '../../printing/kitchen/dueOffers.ts';
import { unprintedAgainst } from '../../printing/kitchen/printedUnits.ts';
import { aggregate } from '../../service/orders/lineUnits.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import type { OfflineQueueEntry } from '../../service/queue/offlineQueueEntry.ts';
import { isPark } from '../../unsent/pendingParks.ts';
import { savedTicketIdOf } from '../../unsent/waitingTicketSave.ts';
import { firedCoursesOfPark, printParkedTicket } from './parkPrint.ts';

/**
 * A save that has waited has reached the service: the kitchen gets what it brought. For a new ticket staff were told to see
 * to that themselves, unless the power went before anybody could tell them.
 */
export async function printReplayedPark(entry: OfflineQueueEntry, answer: unknown): Promise<void> {
  const saved = answer as OrderRecord | null;
  if (!isPark(entry) || !saved?.id) return;
  const readAt = now();
  await dueOf(entry.id);
  await moveDue(entry.id, saved.id);
  const note = (await dueOf(saved.id)).find(({ key }) => key === entry.id);
  if (!note) return;
  if (!savedTicketIdOf(entry)) {
    letGoOfDue(saved.id, entry.id);
    return offerDueLines(saved.id);
  }
  // All else was on the ticket before, or came from others meanwhile, who have printed it.
  const loaded = unprintedAgainst(aggregate(note.lines), saved.items);
  const park = { saved, saveKey: entry.id, loaded, readAt };
  await printParkedTicket(park, await firedCoursesOfPark(park));
}
