import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { type AlertButton, showAlert } from '../../platform/notices.ts';
import { type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { ensureCanServe } from '../../session/serveRules.ts';
import { alertIfTicketPendingOffline } from '../../unsent/pendingChange.ts';
import { voidFailureText, voidOrder } from './voidOrder.ts';

export const asks = (title: string, text: string, yes: Omit<AlertButton, 'onPress'>): Promise<boolean> =>
  new Promise((resolve) =>
    showAlert(title, text, [
      { label: useLanguageStore.getState().t('cancel'), kind: 'cancel', onPress: () => resolve(false) },
      { ...yes, onPress: () => resolve(true) },
    ]),
  );

/** Deletes an open ticket, if staff want that. True once it is gone. */
export async function askToDelete(ticket: OrderRecord): Promise<boolean> {
  const { t } = useLanguageStore.getState();
  if (!ensureCanServe(t, ticket) || alertIfTicketPendingOffline(ticket)) return false;
  const label = t('delete');
  const table = ticket.tableNumber && `${t('table')} ${ticket.tableNumber}`;
  const about = [table, ticket.customerName, formatChf(ticket.totalCents ?? 0)].filter(Boolean).join(' · ');
  const question = t('delete_ticket_ask', { number: orderDisplayNumber(ticket), about });
  if (!(await asks(label, question, { label, kind: 'destructive' }))) return false;
  try {
    await voidOrder(ticket.id);
    return true;
  } catch (error) {
    showAlert(t('error'), voidFailureText(error, 'delete_failed'));
    return false;
  }
}
