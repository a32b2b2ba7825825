import { wholeCents } from '../cart/money.ts';
import type { OrderLine, OrderRecord } from '../orders/orderRecord.ts';
import { fieldsOf, textOf, textOrNull } from '../platform/outsideData.ts';
import type { OfflineQueueEntry } from '../session/offlineQueueEntry.ts';
import { useOfflineQueueStore } from '../session/offlineQueueStore.ts';
import { isQueuedAnswer } from '../session/queueableWrites.ts';

/*
 * The state in which this register loaded or last saved a ticket. It goes along with the next save, so that the service
 * can tell what this register changed from what others did meanwhile.
 */

export interface TicketBaseLine {
  productId: string | null;
  productName: string;
  quantity: number;
}

interface TicketBase {
  savedAt: string | null;
  items: TicketBaseLine[];
}

export const SAVE_TICKET_PATH = '/pos/orders/save-ticket';

const bases = new Map<string, TicketBase>();

function isoTime(value: unknown): string | null {
  const time = new Date(textOf(value) || Number.NaN);
  return Number.isNaN(time.getTime()) ? null : time.toISOString();
}

const baseLines = (items: OrderLine[] | null | undefined): TicketBaseLine[] =>
  (items ?? [])
    .map(({ productId, productName, quantity }) => ({
      productId: textOf(productId) || null,
      productName: textOf(productName),
      quantity: wholeCents(quantity),
    }))
    .filter(({ quantity }) => quantity > 0);

/** Remembers a ticket that was loaded. */
export function rememberLoadedTicketBase({ id, items, ticketSavedAt }: OrderRecord): void {
  if (typeof id !== 'string' || !id) return;
  const lines = baseLines(items);
  const savedAt = isoTime(ticketSavedAt);
  // An answer that comes late knows less than what was saved since.
  if ((bases.get(id)?.savedAt ?? '') > (savedAt ?? '~')) return;
  if (lines.length) bases.set(id, { savedAt, items: lines });
  else bases.delete(id);
}

/** Remembers what this register's own save made of a ticket; a save that was only queued made nothing of it yet. */
export function noteOwnTicketSave(ticketId: string | null | undefined, answer: unknown): void {
  const saved = answer as OrderRecord | null | undefined;
  if (ticketId && saved?.id === ticketId && !isQueuedAnswer(saved) && Array.isArray(saved.items))
    rememberLoadedTicketBase(saved);
}

/** The same for a save that was sent later. */
export function noteReplayedTicketSave({ url, data }: Pick<OfflineQueueEntry, 'url' | 'data'>, answer: unknown): void {
  if (url === SAVE_TICKET_PATH) noteOwnTicketSave(textOrNull(fieldsOf(data).orderId), answer);
}

/** This register's last save of a ticket, while it waits to be sent. */
export function waitingTicketSave(ticketId: string): { id: string; items: OrderLine[] } | undefined {
  const waiting = useOfflineQueueStore
    .getState()
    .queue.findLast(({ url, data }) => url === SAVE_TICKET_PATH && fieldsOf(data).orderId === ticketId);
  return waiting && { id: waiting.id, items: (waiting.data as { items?: OrderLine[] }).items ?? [] };
}

/**
 * What a save of the ticket sends of its earlier state. It comes after a save that still waits, whose lines would else
 * look like somebody else's.
 */
export function loadedTicketBaseFields(ticketId: string): {
  baseTicketSavedAt?: string | null;
  baseItems?: TicketBaseLine[];
} {
  const waiting = waitingTicketSave(ticketId);
  const base = waiting ? { savedAt: null, items: baseLines(waiting.items) } : bases.get(ticketId);
  return base ? { baseTicketSavedAt: base.savedAt, baseItems: structuredClone(base.items) } : {};
}
