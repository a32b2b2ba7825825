import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import { readTicketNow } from '../../service/orders/openTickets.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { failureText, refusalTextOf } from '../../service/refusalText.ts';
import { ensureCanServe } from '../../session/serveRules.ts';
import { alertIfTicketPendingOffline } from '../../unsent/pendingChange.ts';
import { alertIfTicketLeft } from '../ticketAtTable.ts';
import type { ServedTable, TablesVisit } from './tablesVisit.ts';

/** Why a request failed. A word of the service for which the register has no text says more to the support than nothing. */
export function tableFailureText(error: unknown, failedKey: string): string {
  const code = errorCodeOf(error);
  return code && !refusalTextOf(code) ? code : failureText(error, failedKey);
}

/**
 * The table's ticket as it is now, with its table. Null when it could not be read, may not be touched here (`mayTouch` says
 * why), or nobody wants it any longer.
 */
export async function readTableTicket(
  table: ServedTable,
  visit: TablesVisit,
  isWanted: () => boolean,
  mayTouch: (ticket: OrderRecord) => Promise<boolean>,
): Promise<OrderRecord | null> {
  const { t } = useLanguageStore.getState();
  // What the list knows already needs no answer of the service.
  if (!ensureCanServe(t, table) || alertIfTicketPendingOffline({ id: table.orderId }, true)) return null;
  try {
    const order = await readTicketNow(table.orderId);
    if (!isWanted()) return null;
    if (!order) throw new Error('the answer is no order');
    const ticket: OrderRecord = { ...order, tableNumber: table.number, fulfillmentType: 'DINE_IN' };
    if (!alertIfTicketLeft(order, table.number) && (await mayTouch(ticket))) return isWanted() ? ticket : null;
    if (isWanted()) visit.close();
    void visit.reload();
  } catch (error) {
    if (isWanted()) showAlert(t('error'), tableFailureText(error, 'load_error'));
  }
  return null;
}
