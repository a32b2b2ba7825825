import { wholeCents } from '../cart/money.ts';
import type { OrderRecord } from '../orders/orderRecord.ts';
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

const bases = new Map<string, TicketBase>();

const textOf = (value: unknown): string => String(value ?? '').trim();

function isoTime(value: unknown): string | null {
  const time = new Date(textOf(value) || Number.NaN);
  return Number.isNaN(time.getTime()) ? null : time.toISOString();
}

/** Remembers a ticket that was loaded. */
export function rememberLoadedTicketBase({ id, items, ticketSavedAt }: OrderRecord): void {
  if (typeof id !== 'string' || !id) return;
  const lines = (items ?? [])
    .map(({ productId, productName, quantity }) => ({
      productId: textOf(productId) || null,
      productName: textOf(productName),
      quantity: wholeCents(quantity),
    }))
    .filter(({ quantity }) => quantity > 0);
  if (lines.length) bases.set(id, { savedAt: isoTime(ticketSavedAt), items: lines });
  else bases.delete(id);
}

/** Remembers what this register's own save made of a ticket; a save that was only queued made nothing of it yet. */
export function noteOwnTicketSave(ticketId: string | null | undefined, answer: unknown): void {
  const saved = answer as OrderRecord | null | undefined;
  if (ticketId && saved?.id === ticketId && !isQueuedAnswer(saved) && Array.isArray(saved.items))
    rememberLoadedTicketBase(saved);
}

/** What a save of the ticket sends of its earlier state. */
export function loadedTicketBaseFields(ticketId: string): {
  baseTicketSavedAt?: string | null;
  baseItems?: TicketBaseLine[];
} {
  const base = bases.get(ticketId);
  return base ? { baseTicketSavedAt: base.savedAt, baseItems: structuredClone(base.items) } : {};
}
