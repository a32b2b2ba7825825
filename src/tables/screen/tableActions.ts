import { useCartStore } from '../../cart/cartStore.ts';
import { confirmCartReplace } from '../../cart/collected/collectedMoneyDialogs.ts';
import { mayLoadTicket, mayOpenTicket } from '../../cart/loaded/mayOpenTicket.ts';
import type { CartStore } from '../../cart/store/cartActions.ts';
import { cartHolds } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { isOutcomeOpen } from '../../service/openChoices.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { ensureCanServe } from '../../session/serveRules.ts';
import { isVoucherSaleLine } from '../../shop/products/catalogue.ts';
import { maySplitBill } from '../../tickets/split/splitBill.ts';
import { printAndArchiveStorno } from '../../tickets/voids/doStorno.ts';
import { voidFailureText, voidOrder } from '../../tickets/voids/voidOrder.ts';
import { isReserved, type TableRecord } from '../tableRecord.ts';
import { takeCartTo } from '../takeCartTo.ts';
import { hasTicketLeft } from '../ticketAtTable.ts';
import type { ServedTable, TablesVisit } from './tablesVisit.ts';
import { readTableTicket } from './tableTicket.ts';
import { changeTicket, mayGiveUpInCart } from './ticketInCart.ts';

/** What can be done with a table. Each says by itself why it does nothing. */

const hasTicket = (table: TableRecord): table is ServedTable => !!table.orderId;

/** "Reservierung um 18:30 (4 Gäste)". */
function reservationText({ reservationTime, reservationGuests }: TableRecord): string {
  const { t } = useLanguageStore.getState();
  return `${t('reservation_at')} ${reservationTime || '?'} (${reservationGuests ?? '?'} ${t('reservations_guests', { count: reservationGuests ?? '?' })})`;
}

const startOrderAt = ({ number }: TableRecord, toSelling: () => void): void =>
  takeCartTo(number, () => {
    const { setFulfillmentType, setTableNumber } = useCartStore.getState();
    setFulfillmentType('DINE_IN');
    setTableNumber(number);
    toSelling();
  });

/** A tap on a table, wherever it is shown. */
export function handleTablePress(table: TableRecord, visit: TablesVisit, toSelling: () => void): void {
  const { t } = useLanguageStore.getState();
  if (hasTicket(table)) {
    if (ensureCanServe(t, table)) visit.show({ name: 'table', table });
    return;
  }
  // Another device may have opened it for guests who have ordered nothing yet.
  const isOpened = table.status === 'occupied' && !isReserved(table);
  if (table.status === 'free' || isOpened) {
    const isExpected = table.hasUpcomingReservation && table.reservationTime;
    if (!isExpected) startOrderAt(table, toSelling);
    else
      showAlert(t('reservation_note'), `${reservationText(table)}\n\n${t('table_use_until_reservation')}`, [
        { label: t('cancel'), kind: 'cancel' },
        { label: t('table_open'), onPress: () => visit.isOpen() && startOrderAt(table, toSelling) },
      ]);
    return;
  }
  if (isReserved(table)) visit.show({ name: 'reservation', table });
  else showAlert(t('table_reserved'), reservationText(table));
}

/** New lines are meant for the guests whose ticket has none yet, if a ticket can hold them. */
const comesAlong = (cart: CartStore): boolean =>
  cartHolds(cart, 'newSale') &&
  cart.items.length > 0 &&
  !cart.voucherCode &&
  !cart.items.some(({ product }) => isVoucherSaleLine(product.id));

/** Takes the table's ticket into the cart, where products are added or the guests pay. */
export const handleTableCheckout = (
  table: TableRecord,
  visit: TablesVisit,
  toSelling: () => void,
  key = 'checkout',
): Promise<void> =>
  visit.act(key, async (isWanted) => {
    const ticket = hasTicket(table) && (await readTableTicket(table, visit, isWanted, mayLoadTicket));
    if (!ticket) return;
    const { t } = useLanguageStore.getState();
    const cart = useCartStore.getState();
    if (!ticket.items?.length && comesAlong(cart)) {
      if (cart.mergeFromTicket(ticket) !== 'merged') return;
    } else {
      if (!(await confirmCartReplace(cart, { t, alert: showAlert })) || !isWanted()) return;
      // The answer was about the cart as it was then.
      const { items, loadFromTicket } = useCartStore.getState();
      if (items !== cart.items || !loadFromTicket(ticket)) return;
    }
    visit.close();
    toSelling();
  });

/** Lets the guests of a table pay in parts. */
export const openSplitBillModal = (table: TableRecord, visit: TablesVisit): Promise<void> =>
  visit.act(`split ${table.number}`, async (isWanted) => {
    const ticket = hasTicket(table) && (await readTableTicket(table, visit, isWanted, maySplitBill));
    if (ticket) visit.show({ name: 'split', table, ticket });
  });

const asksToClear = ({ number, orderTotal }: TableRecord): Promise<boolean> =>
  new Promise((resolve) => {
    const { t } = useLanguageStore.getState();
    const question = t('void_table_confirm', { table: number });
    const unpaid = orderTotal ? `\n\n${t('void_table_unpaid', { amount: formatChf(orderTotal) })}` : '';
    showAlert(t('clear_table'), question + unpaid, [
      { label: t('back'), kind: 'cancel', onPress: () => resolve(false) },
      { label: t('order_void_now'), kind: 'destructive', onPress: () => resolve(true) },
    ]);
  });

/** Cancels what was ordered at the table, so that it is free again. */
export const clearTable = (table: ServedTable, visit: TablesVisit): Promise<void> =>
  visit.act('clear', async (isWanted) => {
    const { t } = useLanguageStore.getState();
    const { orderId, number } = table;
    if (!(await mayOpenTicket({ ...table, id: orderId, tableNumber: number } as OrderRecord))) return;
    if (await hasTicketLeft(orderId, number)) {
      if (isWanted()) visit.close();
      return void visit.reload();
    }
    if (!isWanted() || !(await asksToClear(table)) || !(await mayGiveUpInCart(orderId))) return;
    await changeTicket(orderId, async () => {
      try {
        const { stornoBeleg } = await voidOrder(orderId, { reason: 'Table cleared via table view' });
        if (isRecord(stornoBeleg)) void printAndArchiveStorno(orderId, stornoBeleg);
        if (isWanted()) visit.close();
        return true;
      } catch (error) {
        showAlert(t('error'), voidFailureText(error, 'void_failed'));
        return isOutcomeOpen(error);
      } finally {
        void visit.reload();
      }
    });
  });
