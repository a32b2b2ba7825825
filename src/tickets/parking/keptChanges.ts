import { lastKnownTicket, noteOwnTicketSave } from '../../cart/loaded/loadedTicketBase.ts';
import { sleep } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { api } from '../../service/api.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { readOrder } from '../../service/orders/readOrder.ts';
import { savedAtOf } from '../../service/orders/ticketBase.ts';
import { isQueuedOffline } from '../../service/queue/queueableWrites.ts';
import { type TicketChange, undoneChanges } from '../../service/queue/ticketSaves.ts';
import { markLocalTicketSave } from '../localTicketSaves.ts';
import { sendSave } from '../sendSave.ts';
import { settleChangedMeanwhile } from './changedMeanwhile.ts';

/*
 * Two registers may save a ticket in the same moment. The later one hears from the service which goods the earlier one had
 * brought or taken off, but not that it had noted a wish, given a discount or chosen another table: that goes under. So
 * whoever has changed such a thing looks whether it is still there.
 */

/** By then the other save has arrived, and nobody has changed the ticket on purpose. */
const LATER_MS = 2000;

/** What each ticket is to keep, while that is looked after. */
const wanted = new Map<string, TicketChange>();

/** Somebody here changes the ticket once more, and may want it as it was. */
export const letGoOfChanges = (id: string): void => void wanted.delete(id);

/** Sees to it that the ticket keeps what was changed on it here last, with the save or move of this key. */
export function keepChanges(id: string, change: TicketChange, key: string): void {
  wanted.set(id, change);
  keep(id, change, `${key}-kept`)
    .catch((error) => console.warn('[Park] Nachsehen:', messageOf(error)))
    .finally(() => wanted.get(id) === change && letGoOfChanges(id));
}

async function keep(id: string, change: TicketChange, key: string): Promise<void> {
  // Most saves only bring or take off goods.
  if (!undoneChanges(change, change.before)) return;
  const lastKnown = () => savedAtOf(lastKnownTicket(id) ?? {});
  const known = lastKnown();
  const isWanted = () => wanted.get(id) === change && lastKnown() === known;
  await sleep(LATER_MS);
  const answer = isWanted() && (await api.get<OrderRecord>(`/pos/orders/${id}`).catch(() => undefined));
  const now = answer ? readOrder(answer.data) : undefined;
  // Who has it open here by now sees how it is, and may want it so.
  const undone = now?.ticketStatus === 'SAVED' ? undoneChanges(change, now) : undefined;
  if (!undone || !isWanted()) return;
  markLocalTicketSave(id);
  const { save, before } = undone;
  const data = await sendSave({ ...save, orderId: id, items: save.items ?? [] }, key, { ticketBefore: before });
  noteOwnTicketSave(id, data);
  if (!isQueuedOffline(data)) await settleChangedMeanwhile(data, key);
}
