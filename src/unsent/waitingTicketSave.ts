import { wholeCents } from '../money.ts';
import { fieldsOf, textOrNull } from '../platform/outsideData.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import type { OfflineQueueEntry } from '../service/queue/offlineQueueEntry.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { isParkEntry } from '../service/queue/ticketSaves.ts';

/** The ticket that an entry saves; none for a new ticket and for any other write. */
export const savedTicketIdOf = (entry: OfflineQueueEntry): string | null =>
  isParkEntry(entry) ? textOrNull(fieldsOf(entry.data).orderId) : null;

/** This register's last save of a ticket, while it waits to be sent, and what it writes on the ticket. */
export function waitingTicketSave(ticketId: string): { id: string; ticket: Partial<OrderRecord> } | undefined {
  const waiting = useOfflineQueueStore.getState().queue.findLast((entry) => savedTicketIdOf(entry) === ticketId);
  return waiting && { id: waiting.id, ticket: waiting.data as Partial<OrderRecord> };
}

/** The ticket as the service will have it once its waiting save has arrived. */
export function withWaitingSave(ticket: OrderRecord): OrderRecord {
  const saved = waitingTicketSave(ticket.id)?.ticket;
  if (!saved?.items?.length) return ticket;
  // The register sends what a line comes to; only the service parts that into net and tax.
  const items = saved.items.map((line) => ({ ...line, lineGrossCents: wholeCents(line.lineSubtotalCents) }));
  const linesCents = items.reduce((sum, { lineGrossCents }) => sum + lineGrossCents, 0);
  const totalCents = linesCents - wholeCents(saved.discountCents);
  return { ...ticket, ...saved, items, totalCents, roundingCents: 0, payable: undefined };
}
