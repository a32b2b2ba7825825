import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { ensureCanServe, noteServeSupport } from '../../session/serveRules.ts';
import { alertIfTicketPendingOffline } from '../../unsent/pendingChange.ts';

/**
 * Whether a ticket or order may be loaded, split or paid here; a no is said. Asked on every way into the cart, so that
 * nobody works on a colleague's table, or pays again what this register has not told the service yet.
 */
export async function mayOpenTicket(ticket: OrderRecord): Promise<boolean> {
  noteServeSupport(ticket);
  return ensureCanServe(useLanguageStore.getState().t, ticket) && !alertIfTicketPendingOffline(ticket);
}
