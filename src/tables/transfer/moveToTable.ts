import { mayOpenTicket } from '../../cart/loaded/mayOpenTicket.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { fieldsOf, filledText } from '../../platform/outsideData.ts';
import { uuid } from '../../platform/uuid.ts';
import { api } from '../../service/api.ts';
import { errorCodeOf, isNetworkFailure, isServerUnavailable } from '../../service/apiFailure.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { ensureCanServe, handleTableAccessError } from '../../session/serveRules.ts';
import type { ServedTable, TablesVisit } from '../screen/tablesVisit.ts';
import { tableFailureText } from '../screen/tableTicket.ts';
import { changeTicket, mayGiveUpInCart } from '../screen/ticketInCart.ts';
import { useTableListStore } from '../tableListStore.ts';

export interface TableMove {
  table: ServedTable;
  ticket: OrderRecord;
  /** The number of the table that the guests go to. */
  target: string;
  /** Null for all of it. */
  itemIds: readonly string[] | null;
}

/** What the service has done: without a target, nobody knows. */
export interface MoveResult {
  targetOrderId: string | null;
  /** The ticket itself went to the other table. */
  isWhole: boolean;
}

const REFUSALS: Readonly<Record<string, string>> = {
  same_table: 'transfer_err_same_table',
  items_not_found: 'transfer_err_items_not_found',
  order_not_editable: 'transfer_err_order_not_editable',
};

/** Whether the service may have carried a request out although it said nothing of it. */
export const isOutcomeOpen = (error: unknown): boolean => isNetworkFailure(error) || isServerUnavailable(error);

/**
 * The last move of each ticket whose outcome is open. The same choice again carries the same key and gets the first result:
 * nothing moves twice.
 */
const openMoves = new Map<string, { choice: string; key: string }>();

function keyOf({ table: { orderId }, target, itemIds }: TableMove): string {
  const choice = JSON.stringify([target, itemIds && [...itemIds].sort()]);
  const open = openMoves.get(orderId);
  if (open?.choice === choice) return open.key;
  const key = uuid();
  openMoves.set(orderId, { choice, key });
  return key;
}

/** Sends the move. Only a clear answer ends its key. */
export async function sendMove(move: TableMove, key: string): Promise<MoveResult> {
  const { table, target, itemIds } = move;
  try {
    const { data } = await api.put(
      `/pos/tables/${encodeURIComponent(table.number)}/transfer`,
      { targetTable: target, ...(itemIds && { itemIds }) },
      { headers: { 'Idempotency-Key': key } },
    );
    if (openMoves.get(table.orderId)?.key === key) openMoves.delete(table.orderId);
    const { targetOrderId, mode } = fieldsOf(data);
    return { targetOrderId: filledText(targetOrderId), isWhole: mode === 'moved' };
  } catch (error) {
    if (!isOutcomeOpen(error) && openMoves.get(table.orderId)?.key === key) openMoves.delete(table.orderId);
    throw error;
  }
}

const asksToMove = ({ table, ticket, target, itemIds }: TableMove): Promise<boolean> =>
  new Promise((resolve) => {
    const { t } = useLanguageStore.getState();
    const count = (itemIds ?? ticket.items ?? []).length;
    const key = count > 0 ? 'table_transfer_confirm_items' : 'table_transfer_confirm_all';
    showAlert(t('table_transfer_confirm_title'), t(key, { count, from: table.number, to: target }), [
      { label: t('cancel'), kind: 'cancel', onPress: () => resolve(false) },
      { label: t('table_transfer'), onPress: () => resolve(true) },
    ]);
  });

function tellFailure(error: unknown, { table }: TableMove): void {
  const { t } = useLanguageStore.getState();
  if (handleTableAccessError(t, error, table)) return;
  const key = REFUSALS[errorCodeOf(error) ?? ''];
  showAlert(t('error'), key ? t(key) : tableFailureText(error, 'transfer_failed'));
}

/** A tap on the table where the guests of another one, or some of their things, go. */
export const moveToTable = (move: TableMove, visit: TablesVisit): Promise<void> =>
  visit.act(`move ${move.target}`, async (isWanted) => {
    const { t } = useLanguageStore.getState();
    const { table, ticket, target, itemIds } = move;
    const there = useTableListStore.getState().tables.find(({ number }) => number === target);
    if (!ensureCanServe(t, table) || (there?.orderId && !ensureCanServe(t, there))) return;
    if (itemIds && !itemIds.length) return showAlert(t('error'), t('select_products'));
    if (!(await mayOpenTicket(ticket)) || !isWanted()) return;
    if (!(await asksToMove(move)) || !(await mayGiveUpInCart(table.orderId)) || !isWanted()) return;
    await changeTicket(table.orderId, async () => {
      try {
        await sendMove(move, keyOf(move));
        if (isWanted()) visit.close();
        return true;
      } catch (error) {
        if (isWanted() || !isOutcomeOpen(error)) tellFailure(error, move);
        return isOutcomeOpen(error);
      } finally {
        void visit.reload();
      }
    });
  });
