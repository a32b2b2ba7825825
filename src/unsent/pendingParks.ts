import { amountOf } from '../money.ts';
import { fieldsOf, recordsOf, textOrNull } from '../platform/outsideData.ts';
import { ticketPayNumberOf } from '../service/queue/lostTicketPayment.ts';
import type { OfflineQueueEntry } from '../service/queue/offlineQueueEntry.ts';
import { countedAttempts } from '../service/queue/replayRules.ts';
import { isParkEntry } from '../service/queue/ticketSaves.ts';

/** Stands before the total of a parked ticket. */
export const PARK_CURRENCY = 'CHF';

/** A parked ticket that the service does not have yet. */
export interface PendingParkView {
  id: string;
  /** The first letters of its id, for a talk among staff. */
  offlineRef: string;
  createdAt: number;
  /** Set when it changes a ticket that the service has. */
  orderId: string | null;
  tableNumber: string | null;
  customerName: string | null;
  fulfillmentType: string | null;
  items: { name: string; quantity: number; optionsText: string | null }[];
  totalCents: number | null;
  attempts: number;
  /** It alone does not get through. It is sent again all the same. */
  stuck: boolean;
  lastError: string | null;
}

/** The parked tickets among the writes that wait for the service. */
export const pendingParksOf = (
  queue: readonly OfflineQueueEntry[],
  { maxAttempts }: { maxAttempts?: number } = {},
): PendingParkView[] =>
  queue.filter(isParkEntry).map((entry) => {
    const body = fieldsOf(entry.data);
    const lines = recordsOf(body.items);
    const subtotal = lines.reduce((total, { lineSubtotalCents }) => total + amountOf(lineSubtotalCents), 0);
    return {
      id: entry.id,
      offlineRef: entry.id.slice(0, 8),
      createdAt: entry.createdAt,
      orderId: textOrNull(body.orderId),
      tableNumber: textOrNull(body.tableNumber),
      customerName: textOrNull(body.customerName),
      fulfillmentType: textOrNull(body.fulfillmentType),
      items: lines.map(({ productName, quantity, optionsText }) => ({
        name: textOrNull(productName) ?? '?',
        quantity: amountOf(quantity) || 1,
        optionsText: textOrNull(optionsText),
      })),
      totalCents: lines.length ? Math.max(0, subtotal - amountOf(body.discountCents)) : null,
      attempts: entry.attempts,
      stuck: maxAttempts !== undefined && countedAttempts(entry) >= maxAttempts,
      lastError: textOrNull(entry.lastError),
    };
  });

/** Those that a guest still has to pay: of a bill whose money waits behind its save, nobody must hear that it is open. */
export function unpaidParksOf(
  queue: readonly OfflineQueueEntry[],
  options?: { maxAttempts?: number },
): PendingParkView[] {
  const paid = new Set(queue.filter((entry) => ticketPayNumberOf(entry) !== null).map(({ waitsFor }) => waitsFor));
  const unpaid = queue.filter(({ id }) => !paid.has(id));
  return pendingParksOf(unpaid, options);
}
