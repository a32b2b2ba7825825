import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { savedAtOf, type TicketBase, ticketBaseOf } from '../../service/orders/ticketBase.ts';
import type { OfflineQueueEntry } from '../../service/queue/offlineQueueEntry.ts';
import { isQueuedOffline } from '../../service/queue/queueableWrites.ts';
import { savedTicketIdOf, waitingTicketSave, withWaitingSave } from '../../unsent/waitingTicketSave.ts';
import { ticketSignature } from './ticketSignature.ts';

/*
 * The state in which this register loaded or last saved a ticket. What the service has is compared with it before a
 * payment, and it goes along with the next save: so others' changes can be told from this register's own.
 */

/** Each ticket as the service had it when this register last loaded or saved it. */
const bases = new Map<string, OrderRecord>();

/** What this register knows of a ticket, when that is newer: an answer that comes late knows less than was saved since. */
function newerBase(ticket: OrderRecord): OrderRecord | undefined {
  const base = bases.get(ticket.id);
  return base && (savedAtOf(base) ?? '') > (savedAtOf(ticket) ?? '~') ? base : undefined;
}

/** The ticket in the cart as that has taken it over: only what differs from it was changed here. */
let inCart: OrderRecord | undefined;

export function noteTicketInCart(ticket: OrderRecord): void {
  inCart = ticket;
}

export const ticketInCart = (ticketId: string | null): OrderRecord | undefined =>
  inCart?.id === ticketId ? inCart : undefined;

/** Remembers a ticket that was loaded. */
export function rememberLoadedTicketBase(ticket: OrderRecord): void {
  const { id } = ticket;
  if (typeof id === 'string' && id && !newerBase(ticket)) bases.set(id, structuredClone(ticket));
}

/** Remembers what this register's own save made of a ticket; a save that was only queued made nothing of it yet. */
export function noteOwnTicketSave(ticketId: string | null | undefined, answer: unknown): void {
  const saved = answer as OrderRecord | null | undefined;
  if (ticketId && saved?.id === ticketId && !isQueuedOffline(saved) && Array.isArray(saved.items))
    rememberLoadedTicketBase(saved);
}

/** The same for a save that was sent later. */
export const noteReplayedTicketSave = (entry: OfflineQueueEntry, answer: unknown): void =>
  noteOwnTicketSave(savedTicketIdOf(entry), answer);

/**
 * A ticket with all that this register saved on it, also when the service did not have that yet as it sent the ticket.
 * Loaded without it, the ticket would lose those lines with the next save.
 */
export const withOwnSaves = (ticket: OrderRecord): OrderRecord => withWaitingSave(newerBase(ticket) ?? ticket);

/** A ticket as it was when this register last loaded, saved or checked it. */
export function lastKnownTicket(ticketId: string | null): OrderRecord | undefined {
  const base = bases.get(ticketId ?? '');
  return base && withWaitingSave(base);
}

/** The signature of a ticket as it was loaded or last saved here. */
export function loadedTicketBaseOf(ticketId: string): string | null {
  const base = bases.get(ticketId);
  return base ? ticketSignature(base) : null;
}

/** Whether nobody else has changed a ticket since it was loaded or last saved here. */
export function isAsLeftHere(ticket: OrderRecord): boolean {
  const base = bases.get(ticket.id);
  if (!base) return false;
  if (newerBase(ticket)) return true;
  // A save that waits may have arrived just now.
  return [base, withWaitingSave(base)].map(ticketSignature).includes(ticketSignature(ticket));
}

/**
 * What a save of the ticket sends of its earlier state. It comes after a save that still waits, whose lines would else
 * look like somebody else's.
 */
export function loadedTicketBaseFields(ticketId: string): Partial<TicketBase> {
  const base = ticketBaseOf(waitingTicketSave(ticketId)?.ticket ?? bases.get(ticketId) ?? {});
  return base.baseItems.length ? base : {};
}
