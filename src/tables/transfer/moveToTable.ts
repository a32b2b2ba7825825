import { mayOpenTicket } from '../../cart/loaded/mayOpenTicket.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import { errorCodeOf } from '../../service/apiFailure.ts';
import { isOutcomeOpen } from '../../service/openChoices.ts';
import { ensureCanServe, handleTableAccessError } from '../../session/serveRules.ts';
import type { TablesVisit } from '../screen/tablesVisit.ts';
import { tableFailureText } from '../screen/tableTicket.ts';
import { changeTicket, mayGiveUpInCart } from '../screen/ticketInCart.ts';
import { useTableListStore } from '../tableListStore.ts';
import { hasTicketLeft } from '../ticketAtTable.ts';
import { sendMove, type TableMove } from './sentMoves.ts';

const REFUSALS: Readonly<Record<string, string>> = {
  same_table: 'transfer_err_same_table',
  items_not_found: 'transfer_err_items_not_found',
  order_not_editable: 'transfer_err_order_not_editable',
};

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
    if (!(await mayOpenTicket(ticket))) return void visit.reload();
    // The service moves whoever sits at the table now.
    if (await hasTicketLeft(ticket.id, table.number)) {
      if (isWanted()) visit.close();
      return void visit.reload();
    }
    if (!isWanted()) return;
    if (!(await asksToMove(move)) || !(await mayGiveUpInCart(table.orderId)) || !isWanted()) return;
    await changeTicket(table.orderId, async () => {
      try {
        await sendMove(move);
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
