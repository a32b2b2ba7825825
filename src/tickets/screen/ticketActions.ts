import { mayLoadTicket } from '../../cart/loaded/mayOpenTicket.ts';
import { replaceCart } from '../../cart/loaded/replaceCart.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf, isNetworkFailure } from '../../service/apiFailure.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { failureText } from '../../service/refusalText.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { maySplitBill } from '../split/splitBill.ts';
import { asks, askToDelete } from '../voids/askToDelete.ts';
import { historyDayStart } from './receiptHistory.ts';
import type { TicketsVisit } from './ticketsVisit.ts';

/** What the list of open tickets offers for one of them, and for the old ones together. */

let acting = false;

/** One action at a time, from the tap on: a second tap would ask, load or delete once more. */
async function alone(work: () => Promise<void>): Promise<void> {
  if (acting) return;
  acting = true;
  await work().finally(() => {
    acting = false;
  });
}

/** Brings a ticket into the cart, to be paid or changed there. */
export const handleLoadToCart = (ticket: OrderRecord, visit: TicketsVisit, toCheckout: () => void): Promise<void> =>
  alone(async () => {
    if (!(await mayLoadTicket(ticket))) return void visit.load();
    if (await replaceCart(ticket, visit.isOpen)) toCheckout();
  });

/** Lets the guests of a ticket pay it in parts, when nothing stands against it. */
export const handleSplitBill = (
  ticket: OrderRecord,
  visit: TicketsVisit,
  open: (ticket: OrderRecord) => void,
): Promise<void> =>
  alone(async () => {
    if (!(await maySplitBill(ticket))) return void visit.load();
    if (visit.isOpen()) open(ticket);
  });

export const deleteTicket = (ticket: OrderRecord, visit: TicketsVisit): Promise<void> =>
  alone(async () => {
    if (await askToDelete(ticket)) void visit.load();
  });

/** Takes the open tickets of earlier days off the list. */
export const handleArchiveOld = (visit: TicketsVisit): Promise<void> =>
  alone(async () => {
    const { t } = useLanguageStore.getState();
    const title = t('archive_old');
    if (!(await asks(title, t('archive_old_confirm'), { label: title }))) return;
    const olderThanMinutes = Math.floor((serviceNow() - historyDayStart(0).getTime()) / 60_000);
    try {
      await api.post('/pos/tickets/expire', { olderThanMinutes });
      await visit.load();
      showAlert(title, t('archive_done'));
    } catch (error) {
      const isForbidden = errorCodeOf(error) === 'tickets_expire_forbidden';
      if (isNetworkFailure(error)) showAlert(title, t('archive_old_needs_connection'));
      else showAlert(t('error'), isForbidden ? t('archive_forbidden') : failureText(error));
    }
  });
