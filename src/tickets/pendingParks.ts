import type { OfflineQueueEntry } from '../session/offlineQueueEntry.ts';
import { countedAttempts } from '../session/replay/replayRules.ts';
import { SAVE_TICKET_PATH } from './loadedTicketBase.ts';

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
  /** Refused so often that it is no longer sent by itself. */
  stuck: boolean;
  lastError: string | null;
}

type Fields = Record<string, unknown>;

const fieldsOf = (value: unknown): Fields => (typeof value === 'object' && value !== null ? (value as Fields) : {});
const textOf = (value: unknown): string | null => (value === undefined || value === null ? '' : String(value)) || null;
const numberOf = (value: unknown): number => (Number.isFinite(Number(value)) ? Number(value) : 0);

export const isPark = ({ method, url }: Pick<OfflineQueueEntry, 'method' | 'url'>): boolean =>
  method.toUpperCase() === 'POST' && url.split('?')[0] === SAVE_TICKET_PATH;

/** The parked tickets among the writes that wait for the service. */
export const pendingParksOf = (
  queue: readonly OfflineQueueEntry[],
  { maxAttempts }: { maxAttempts?: number } = {},
): PendingParkView[] =>
  queue.filter(isPark).map((entry) => {
    const body = fieldsOf(entry.data);
    const lines = Array.isArray(body.items) ? body.items.map(fieldsOf) : [];
    const subtotal = lines.reduce((total, { lineSubtotalCents }) => total + numberOf(lineSubtotalCents), 0);
    return {
      id: entry.id,
      offlineRef: entry.id.slice(0, 8),
      createdAt: entry.createdAt,
      orderId: textOf(body.orderId),
      tableNumber: textOf(body.tableNumber),
      customerName: textOf(body.customerName),
      fulfillmentType: textOf(body.fulfillmentType),
      items: lines.map(({ productName, quantity, optionsText }) => ({
        name: textOf(productName) ?? '?',
        quantity: numberOf(quantity) || 1,
        optionsText: textOf(optionsText),
      })),
      totalCents: lines.length ? Math.max(0, subtotal - numberOf(body.discountCents)) : null,
      attempts: entry.attempts,
      stuck: maxAttempts !== undefined && countedAttempts(entry) >= maxAttempts,
      lastError: textOf(entry.lastError),
    };
  });
