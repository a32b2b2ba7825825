import { sleep } from '../platform/clock.ts';
import { type ApiOptions, api } from '../service/api.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import type { QueuedAnswer } from '../service/queue/queueableWrites.ts';
import { isFault } from '../service/queue/replayRules.ts';
import { SAVE_TICKET_PATH } from '../service/queue/ticketSaves.ts';

const MOST_TRIES = 4;
const PAUSE_MS = 300;

/**
 * Sends the save of a ticket. One at which the service fails may have been carried out: a new ticket would be opened twice by
 * the next, and new lines would look like somebody else's. Repeated under its key, it is done once and gets its answer.
 */
export async function sendSave(ticket: object, key: string, options: ApiOptions): Promise<OrderRecord | QueuedAnswer> {
  for (let tries = 1; ; tries += 1)
    try {
      const headers = { 'Idempotency-Key': key };
      const sent = { ...options, headers, unclearIsNoAnswer: true };
      return (await api.post<OrderRecord | QueuedAnswer>(SAVE_TICKET_PATH, ticket, sent)).data;
    } catch (error) {
      if (!isFault(error) || tries === MOST_TRIES) throw error;
      await sleep(PAUSE_MS);
    }
}
