import { fieldsOf, recordsOf } from '../../platform/outsideData.ts';
import { type ApiAnswer, statusOf } from '../apiFailure.ts';
import { lineGrossCents } from '../orders/lineGross.ts';
import { aggregate, lineKey, linesBeyond } from '../orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../orders/orderRecord.ts';
import { splitPartGrossCents } from '../orders/split/splitSelection.ts';
import type { OfflineQueueEntry } from './offlineQueueEntry.ts';

/** A line of a save without the units that have left its ticket meanwhile; none when all of them have. */
function withoutGone(line: OrderLine, gone: Record<string, number>): OrderLine[] {
  const [left] = linesBeyond(gone, [line]);
  const [key, units] = [lineKey(line), line.quantity ?? 1];
  const goneUnits = units - (left?.quantity ?? 0);
  if (!goneUnits) return [line];
  gone[key] = (gone[key] ?? 0) - goneUnits;
  if (!left) return [];
  const { itemDiscount: _, ...sent } = left;
  const lineSubtotalCents = lineGrossCents(line) - splitPartGrossCents(line, goneUnits);
  return [{ ...sent, lineSubtotalCents }];
}

/** A line of a ticket as a save sends it; what was taken off it is in its price. */
function savedLine(line: OrderLine, all: readonly OrderLine[]): OrderLine {
  const whole = all.find(({ id }) => id === line.id) ?? line;
  const { id: _, itemDiscount: __, lineGrossCents: ___, lineTaxCents: ____, lineNetCents: _____, ...sent } = line;
  return { ...sent, lineSubtotalCents: splitPartGrossCents(whole, line.quantity ?? 1) };
}

/**
 * A save replaces all lines of its ticket. One that has waited for a connection follows what others have done since: what
 * they ordered would vanish from the bill, and what a guest has paid would come back to be paid again. Fails while nobody
 * can say what is on the ticket.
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
    if (ticket?.ticketStatus !== 'SAVED') return entry;
    const gone = aggregate(linesBeyond(aggregate(lines), ticketLines));
    const kept = (recordsOf(save.items) as OrderLine[]).flatMap((line) => withoutGone(line, gone));
    return { ...entry, data: { ...save, items: [...kept, ...added] } };
  } catch (error) {
    if (statusOf(error) === 404) return entry;
    throw error;
  }
}
