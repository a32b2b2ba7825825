import { useCartStore } from '../../cart/cartStore.ts';
import { mayLoadTicket } from '../../cart/loaded/mayOpenTicket.ts';
import { reportTicketMergeBlocked } from '../../cart/store/ticketActions.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert, showToast } from '../../platform/notices.ts';
import { readTicketNow } from '../../service/orders/openTickets.ts';
import { ensureCanServe } from '../../session/serveRules.ts';
import { isVoucherSaleLine } from '../../shop/products/catalogue.ts';
import { askAtTakenTable } from '../../tables/openTicketAt.ts';
import { useTableListStore } from '../../tables/tableListStore.ts';
import { isReserved, type TableRecord } from '../../tables/tableRecord.ts';
import { leaveUnchangedTicket, takeCartTo } from '../../tables/takeCartTo.ts';
import { alertIfTicketLeft } from '../../tables/ticketAtTable.ts';
import { awaitEntry } from '../lateEntry.ts';

/** Takes the cart to a table, or to none. */
export const chooseTable = (number: string, isSeparate = false): void =>
  takeCartTo(number, () => useCartStore.getState().setTableNumber(number, isSeparate));

/** The same for a table of the list. Where a ticket is open, the cashier says whether the cart joins it. */
export function selectTable(table: TableRecord): void {
  const { t } = useLanguageStore.getState();
  const { loadedTicketId, setTableNumber } = useCartStore.getState();
  const { number, orderId } = table;
  if (isReserved(table)) useTableListStore.setState({ reserved: table });
  else if (!orderId) chooseTable(number);
  else if (!ensureCanServe(t, table)) return;
  else if (loadedTicketId === orderId) setTableNumber(number);
  else
    askAtTakenTable(table, {
      separate: () => chooseTable(number, true),
      join: () => void loadTableTicket(number, orderId),
    });
}

/** True, and said, when the cart holds something that no ticket can hold. */
function refusesVouchers(): boolean {
  const { t } = useLanguageStore.getState();
  const { items, voucherCode } = useCartStore.getState();
  const reason = items.some(({ product }) => isVoucherSaleLine(product.id))
    ? 'giftcard_sale_no_park'
    : voucherCode && 'voucher_no_park';
  if (reason) showAlert(t('voucher'), t(reason));
  return !!reason;
}

/** Puts the table's ticket into the cart. When it cannot be loaded, the cart becomes a further ticket of the table. */
export async function loadTableTicket(tableNumber: string, orderId: string): Promise<void> {
  if (refusesVouchers()) return;
  leaveUnchangedTicket();
  if (reportTicketMergeBlocked(useCartStore.getState())) return;
  const { t } = useLanguageStore.getState();
  const mayEnter = awaitEntry();
  useTableListStore.setState({ joining: true });
  const order = await readTicketNow(orderId).catch(() => null);
  const hasLeft = !!order?.id && alertIfTicketLeft(order, tableNumber);
  if (hasLeft) void useTableListStore.getState().load();
  const isRefused = hasLeft || (!!order?.id && !(await mayLoadTicket({ ...order, tableNumber })));
  useTableListStore.setState({ joining: false });
  const isInTime = mayEnter();
  if (isRefused) return;
  if (!order?.id || !isInTime) showToast(t('order_load_failed'));
  if (!isInTime) return;
  const { mergeFromTicket, setTableNumber } = useCartStore.getState();
  // Without its ticket the cart becomes a further one of the table.
  if (!order?.id || mergeFromTicket(order) !== 'blocked') setTableNumber(tableNumber);
}
