import { now } from '../platform/clock.ts';
import { isQueuedOffline } from '../service/queue/queueableWrites.ts';

/** So long a change of a ticket that comes back from the service counts as this register's own. */
export const LOCAL_TICKET_SAVE_WINDOW_MS = 15000;

const saves = new Map<string, number>();

/** This register saves the ticket now: the change that the service will announce is no news here. */
export function markLocalTicketSave(ticketId: string | null | undefined): void {
  if (!ticketId) return;
  saves.set(ticketId, now());
  for (const [id, at] of saves) if (now() - at > LOCAL_TICKET_SAVE_WINDOW_MS) saves.delete(id);
}

/** The next change of the ticket is somebody else's. */
export const clearLocalTicketSave = (ticketId: string): boolean => saves.delete(ticketId);

/** A save that was only queued is announced much later. True when it was one. */
export const forgetLocalTicketSaveIfQueued = (ticketId: string | null | undefined, answer: unknown): boolean =>
  !!ticketId && isQueuedOffline(answer) && clearLocalTicketSave(ticketId);

/** How long a change of the ticket may still be this register's own; 0 or less: it is not. */
export const ownSaveEndsIn = (ticketId: string): number =>
  (saves.get(ticketId) ?? Number.NEGATIVE_INFINITY) + LOCAL_TICKET_SAVE_WINDOW_MS - now();

export const wasSavedLocallyRecently = (ticketId: string): boolean => ownSaveEndsIn(ticketId) > 0;
