import { useCartStore } from '../cart/cartStore.ts';
import { mayLoadTicket } from '../cart/loaded/mayOpenTicket.ts';
import { type CartState, cartHolds } from '../cart/store/cartState.ts';
import { useLanguageStore } from '../i18n/languageStore.ts';
import { formatChf } from '../money.ts';
import { showAlert, showToast } from '../platform/notices.ts';
import { api } from '../service/api.ts';
import { readTicketNow } from '../service/orders/openTickets.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { ensureCanServe } from '../session/serveRules.ts';
import { readTables, type TableRecord } from './tableRecord.ts';
import { alertIfTicketLeft } from './ticketAtTable.ts';

/*
 * A ticket is open at the table for which something is ordered: either that joins it, or the table has a second bill, which
 * staff have to want.
 */

const SOON_MS = 2500;

interface Answers {
  join: () => void;
  /** A further ticket of the table. */
  separate: () => void;
  cancel?: () => void;
}

export function askAtTakenTable(table: TableRecord, { join, separate, cancel }: Answers): void {
  const { t } = useLanguageStore.getState();
  const { number: num, ticketStatus, itemCount, orderTotal } = table;
  const cart = useCartStore.getState();
  // Another ticket in the cart stays one of its own.
  const whatJoins = cart.items.length && cartHolds(cart, 'newSale') ? `\n${t('table_cart_joins')}` : '';
  showAlert(
    t(ticketStatus === 'SAVED' ? 'table_open_bon_headline' : 'table_occupied_headline', { num }),
    `${itemCount ?? '?'} ${t('items_label', { count: itemCount ?? '?' })} · ${formatChf(orderTotal ?? 0)}\n\n${t('table_what_to_do')}${whatJoins}`,
    [
      { label: t('cancel'), kind: 'cancel', ...(cancel && { onPress: cancel }) },
      { label: t('table_separate_bon'), onPress: separate },
      { label: t('table_load_existing_bon'), onPress: join },
    ],
  );
}

/** The ticket as it is now; null, and said, when it cannot be read or may not be touched here. */
async function readTicket(orderId: string, number: string): Promise<OrderRecord | null> {
  const order = await readTicketNow(orderId).catch(() => null);
  if (!order) showToast(useLanguageStore.getState().t('order_load_failed'));
  return order && !alertIfTicketLeft(order, number) && (await mayLoadTicket({ ...order, tableNumber: number }))
    ? order
    : null;
}

/**
 * Before a new ticket is parked at a table: somebody else may have opened one there, of which this register has not heard.
 * Answers with that ticket when the sale is to join it, with "separate" when staff want one beside it, with "park" when there is
 * none, also without an answer of the service, and with null when the sale stays in the cart.
 */
export async function ticketToJoin({
  tableNumber,
  separateAt,
}: Pick<CartState, 'tableNumber' | 'separateAt'>): Promise<OrderRecord | 'park' | 'separate' | null> {
  if (!tableNumber) return 'park';
  if (separateAt === tableNumber) return 'separate';
  const answer = await api.get('/pos/tables', { timeout: SOON_MS }).catch(() => undefined);
  const table = readTables(answer?.data).find(({ number }) => number === tableNumber);
  const orderId = table?.orderId;
  if (!orderId) return 'park';
  if (!ensureCanServe(useLanguageStore.getState().t, table)) return null;
  return new Promise((resolve) =>
    askAtTakenTable(table, {
      join: () => void readTicket(orderId, tableNumber).then(resolve),
      separate: () => resolve('separate'),
      cancel: () => resolve(null),
    }),
  );
}
