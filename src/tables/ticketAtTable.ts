import { useLanguageStore } from '../i18n/languageStore.ts';
import { showAlert } from '../platform/notices.ts';
import { textOf } from '../platform/outsideData.ts';
import { api } from '../service/api.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { alertIfTicketClosed } from '../tickets/loadedTicketReport.ts';
import { useTableListStore } from './tableListStore.ts';

/*
 * The list of the tables may be half a minute old. Meanwhile guests have paid elsewhere, or have moved: what is meant for
 * them at their old table would bring them back there, or hit those who sit there now.
 */

/** True, and said, when the ticket that the list has for a table is closed, or belongs to another table by now. */
export function alertIfTicketLeft(ticket: OrderRecord, number: string): boolean {
  if (alertIfTicketClosed(ticket)) return true;
  const place = textOf(ticket.tableNumber);
  // An order from outside may name its table in its own way.
  const isKnown = useTableListStore.getState().tables.some((table) => table.number === place);
  if (place === number || !isKnown) return false;
  const { t } = useLanguageStore.getState();
  const places = `${t('table')} ${number} → ${t('table')} ${place}`;
  showAlert(t('loaded_ticket_changed_title'), `${places}\n\n${t('loaded_ticket_changed_msg')}`);
  return true;
}

const SOON_MS = 2500;

/** The same for a ticket of which only the list is known. False when the service does not say soon. */
export async function hasTicketLeft(orderId: string, number: string): Promise<boolean> {
  const answer = await api
    .get<OrderRecord | null>(`/pos/orders/${encodeURIComponent(orderId)}`, { timeout: SOON_MS })
    .catch(() => null);
  return !!answer?.data?.id && alertIfTicketLeft(answer.data, number);
}
