import { fieldsOf, recordsOf } from '../../platform/outsideData.ts';
import { type ApiAnswer, statusOf } from '../apiFailure.ts';
import { aggregate, linesBeyond } from '../orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../orders/orderRecord.ts';
import { splitPartGrossCents } from '../orders/split/splitSelection.ts';
import type { OfflineQueueEntry } from './offlineQueueEntry.ts';

/** A line of a ticket as a save sends it; what was taken off it is in its price. */
function savedLine(line: OrderLine, all: readonly OrderLine[]): OrderLine {
  const whole = all.find(({ id }) => id === line.id) ?? line;
  const { id: _, itemDiscount: __, lineGrossCents: ___, lineTaxCents: ____, lineNetCents: _____, ...sent } = line;
  return { ...sent, lineSubtotalCents: splitPartGrossCents(whole, line.quantity ?? 1) };
}

/**
 * A save replaces all lines of its ticket. One that has waited for a connection also sends the lines that others have
 * ordered since, or they would vanish from the bill. Fails while nobody can say what is on the ticket.
 */
export async function withOthersLines(
  entry: OfflineQueueEntry,
  get: (path: string) => Promise<ApiAnswer>,
): Promise<OfflineQueueEntry> {
  const { ticketLines } = entry;
  const save = fieldsOf(entry.data);
  if (!ticketLines || !save.orderId) return entry;
  try {
    const ticket = (await get(`/pos/orders/${encodeURIComponent(String(save.orderId))}`)).data as OrderRecord | null;
    const lines = ticket?.items ?? [];
    const added = linesBeyond(aggregate(ticketLines), lines).map((line) => savedLine(line, lines));
    // What became of a closed ticket is for the service to say.
    if (ticket?.ticketStatus !== 'SAVED' || !added.length) return entry;
    return { ...entry, data: { ...save, items: [...recordsOf(save.items), ...added] } };
  } catch (error) {
    if (statusOf(error) === 404) return entry;
    throw error;
  }
}
