import { sleep } from '../platform/clock.ts';
import { type ApiOptions, api, currentLocationId, currentUserId, PATIENCE_MS } from '../service/api.ts';
import { statusOf } from '../service/apiFailure.ts';
import { isSurelyRefused } from '../service/openChoices.ts';
import type { OrderLine, OrderRecord } from '../service/orders/orderRecord.ts';
import { readOrder } from '../service/orders/readOrder.ts';
import type { TicketBase } from '../service/orders/ticketBase.ts';
import type { OfflineQueueEntry } from '../service/queue/offlineQueueEntry.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { type QueuedAnswer, stripInteractiveOnlyFields } from '../service/queue/queueableWrites.ts';
import { isFault } from '../service/queue/replayRules.ts';
import { SAVE_TICKET_URL } from '../service/queue/ticketSaves.ts';

const MOST_TRIES = 4;
const PAUSE_MS = 300;

type Saved = OrderRecord | QueuedAnswer;

/** What the service gets of a ticket that is saved. */
export interface SaveTicketBody
  extends Partial<TicketBase>,
    Pick<
      OrderRecord,
      | 'fulfillmentType'
      | 'tableNumber'
      | 'customerName'
      | 'customerPhone'
      | 'deliveryAddress'
      | 'discountCents'
      | 'note'
    > {
  /** None for a new one. */
  orderId?: string;
  /** Only of a new one: it is opened once however often it is sent. */
  clientId?: string;
  items: OrderLine[];
  customerCardTabId?: string;
  /** Refuse the save while somebody else serves the table. */
  enforceTableAccess?: true;
}

/**
 * Sends the save of a ticket. One at which the service fails may have been carried out: a new ticket would be opened twice by
 * the next, and new lines would look like somebody else's. Repeated under its key, it is done once and gets its answer. Where
 * it gets none, it fails with the first failure: that a later try was refused says nothing of the first.
 */
export async function sendSave(ticket: SaveTicketBody, key: string, options: ApiOptions): Promise<Saved> {
  const maker = { queuedBy: currentUserId(), queuedLocationId: currentLocationId() };
  const headers = { 'Idempotency-Key': key };
  let first: unknown;
  for (let tries = 1; ; tries += 1)
    try {
      return (await api.post<Saved>(SAVE_TICKET_URL, ticket, { ...options, headers, unclearIsNoAnswer: true })).data;
    } catch (error) {
      first ??= error;
      if (isFault(error) && tries < MOST_TRIES) await sleep(PAUSE_MS);
      else if (!isFault(first)) throw first;
      else if (!ticket.orderId) return findOrQueue(ticket, key, maker, first);
      else if (isFault(error) || isSurelyRefused(error, true)) throw first;
      // Nobody was signed in any more: whoever signs in next sends it.
      else return queue(ticket, key, { ...maker, ticketBefore: options.ticketBefore });
    }
}

/** A new ticket is known by its key. While nobody can say whether it is open, it waits like one that got no answer. */
async function findOrQueue(ticket: SaveTicketBody, key: string, maker: object, failure: unknown): Promise<Saved> {
  const answer = await api
    .get<OrderRecord | null>(`/pos/orders/${key}`, { timeout: PATIENCE_MS })
    .catch((error) => (statusOf(error) === 404 ? Promise.reject(failure) : undefined));
  return readOrder(answer?.data) ?? queue(ticket, key, maker);
}

async function queue(ticket: SaveTicketBody, key: string, fields: Partial<OfflineQueueEntry>): Promise<QueuedAnswer> {
  const { enqueue, persist } = useOfflineQueueStore.getState();
  const data = stripInteractiveOnlyFields(ticket);
  const id = enqueue({ ...fields, id: key, method: 'POST', url: SAVE_TICKET_URL, data });
  await persist();
  return { queued: true, id, _offline: true };
}
