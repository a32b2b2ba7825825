import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { noteServeSupport } from '../../session/serveCheck.ts';
import { ensureCanServe } from '../../session/serveRules.ts';
import { keepsSplitRefusals } from '../../shop/featuresStore.ts';
import { alertIfTicketPendingOffline } from '../../unsent/pendingChange.ts';
import { ensureNoPendingSplit } from '../../unsent/split/ensureNoPendingSplit.ts';

/**
 * Whether a ticket or order may be loaded, split or paid here; a no is said. Asked on every way into the cart, so that
 * nobody works on a colleague's table, or charges again what a guest has paid, be it here or at another register.
 */
export const mayOpenTicket = (ticket: OrderRecord): Promise<boolean> => mayWorkOn(ticket, false);

/** The same for a ticket that goes into the cart as a whole. */
export const mayLoadTicket = (ticket: OrderRecord): Promise<boolean> => mayWorkOn(ticket, true);

async function mayWorkOn(ticket: OrderRecord, isForCart: boolean): Promise<boolean> {
  noteServeSupport(ticket);
  if (!ensureCanServe(useLanguageStore.getState().t, ticket) || alertIfTicketPendingOffline(ticket, isForCart))
    return false;
  return ensureNoPendingSplit(ticket.id, keepsSplitRefusals);
}
