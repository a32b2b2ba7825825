import { wholeCents } from '../cart/money.ts';
import type { OrderLine, OrderRecord } from '../orders/orderRecord.ts';
import type { OfflineQueueEntry } from '../session/offlineQueueEntry.ts';
import { useOfflineQueueStore } from '../session/offlineQueueStore.ts';
import { ticketPayNumberOf } from '../session/replay/lostTicketPayment.ts';

export const SAVE_TICKET_PATH = '/pos/orders/save-ticket';

/** The ticket that an entry saves; none for a new ticket and for any other write. */
export const savedTicketIdOf = ({ url, data }: Pick<OfflineQueueEntry, 'url' | 'data'>): string | null =>
  (url === SAVE_TICKET_PATH && (data as { orderId?: string | null } | null | undefined)?.orderId) || null;

/** This register's last save of a ticket, while it waits to be sent, and what it writes on the ticket. */
export function waitingTicketSave(ticketId: string): { id: string; ticket: Partial<OrderRecord> } | undefined {
  const waiting = useOfflineQueueStore.getState().queue.findLast((entry) => savedTicketIdOf(entry) === ticketId);
  return waiting && { id: waiting.id, ticket: waiting.data as Partial<OrderRecord> };
}

/** A line as it was sent, with what the service adds: it parts what the line comes to into net and tax. */
function storedLine(sent: OrderLine, ticket: OrderRecord): OrderLine {
  const { id, taxRatePercent, taxRateName } =
    ticket.items?.find(
      ({ productId, productName }) => productId === sent.productId && productName === sent.productName,
    ) ?? {};
  return { id, taxRatePercent, taxRateName, ...sent, lineGrossCents: wholeCents(sent.lineSubtotalCents) };
}

/** The ticket as the service will have it once its waiting save has arrived. */
export function withWaitingSave(ticket: OrderRecord): OrderRecord {
  const saved = waitingTicketSave(ticket.id)?.ticket;
  if (!saved?.items?.length) return ticket;
  const items = saved.items.map((line) => storedLine(line, ticket));
  const linesCents = items.reduce((sum, { lineGrossCents }) => sum + wholeCents(lineGrossCents), 0);
  const totalCents = linesCents - wholeCents(saved.discountCents);
  return { ...ticket, ...saved, items, totalCents, roundingCents: 0, payable: undefined };
}

/** Where this register's payment of a ticket waits: to be sent, or refused and for the user's decision. */
export function waitingTicketPayment(ticketNumber: string): 'queue' | 'failed' | null {
  const { queue, failed } = useOfflineQueueStore.getState();
  const inPath = encodeURIComponent(ticketNumber);
  const paysTicket = (entry: OfflineQueueEntry) => ticketPayNumberOf(entry) === inPath;
  if (failed.some(paysTicket)) return 'failed';
  return queue.some(paysTicket) ? 'queue' : null;
}
