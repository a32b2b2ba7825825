import { useLanguageStore } from '../../../i18n/languageStore.ts';
import { showAlert } from '../../../platform/notices.ts';
import { isOutcomeOpen } from '../../../service/openChoices.ts';
import { guardDayCloseBeforeAction } from '../../../session/dayCloseGate.ts';
import { handleTableCheckout } from '../../screen/tableActions.ts';
import type { TablesVisit } from '../../screen/tablesVisit.ts';
import type { TableRecord } from '../../tableRecord.ts';
import { tellReservationError } from '../reservationErrors.ts';
import { openOrderFromReservation, seatReservation, setReservationStatus } from '../reservationService.ts';
import { useReservationsStore } from '../reservationsStore.ts';

/*
 * The party of a reserved table has come, or has not.
 */

/** Says what went wrong. When somebody else has changed the reservation or serves the table, its dialog has no use. */
export function showReservationError(error: unknown, tableNumber: string | null, visit: TablesVisit): void {
  const isOutdated = tellReservationError(error, tableNumber);
  if (isOutdated) visit.close();
  if (isOutdated || isOutcomeOpen(error)) void visit.reload();
}

type Work = (id: string, isWanted: () => boolean) => Promise<void>;

/** Runs a step of the dialog. Whoever has closed it need not be told that an answer is missing. */
const act = (step: string, { reservation }: TableRecord, visit: TablesVisit, tableNumber: string | null, work: Work) =>
  visit.act(step, async (isWanted) => {
    if (!reservation?.id) return;
    try {
      await work(reservation.id, isWanted);
    } catch (error) {
      if (isWanted() || !isOutcomeOpen(error)) showReservationError(error, tableNumber, visit);
      else void visit.reload();
    }
  });

/** Seats the guests, opens their ticket and takes it into the cart. */
export const handleSeatAndOpenOrder = (table: TableRecord, visit: TablesVisit, toSelling: () => void): Promise<void> =>
  act('open', table, visit, table.number, async (id, isWanted) => {
    if (!(await guardDayCloseBeforeAction('table')) || !isWanted()) return;
    const { orderId, deposit } = await openOrderFromReservation(id, table.number);
    const tables = await visit.reload();
    const ticketId = orderId ?? tables.find(({ number }) => number === table.number)?.orderId;
    // Before the ticket is in the cart, where it may be paid at once.
    if (ticketId) useReservationsStore.getState().setOrderDeposit(ticketId, deposit);
    if (!isWanted()) return;
    visit.close();
    const { t } = useLanguageStore.getState();
    if (!ticketId) return showAlert(t('error'), t('reservations_open_order_no_ticket'));
    await handleTableCheckout({ ...table, orderId: ticketId, status: 'occupied' }, visit, toSelling);
  });

async function finish(visit: TablesVisit, isWanted: () => boolean): Promise<void> {
  if (isWanted()) visit.close();
  await visit.reload();
}

export const handleSeatOnly = (table: TableRecord, visit: TablesVisit): Promise<void> =>
  act('seat', table, visit, null, async (id, isWanted) => {
    await seatReservation(id, table.number);
    await finish(visit, isWanted);
  });

export function handleNoShow(table: TableRecord, visit: TablesVisit): void {
  const { t } = useLanguageStore.getState();
  const label = t('reservations_no_show');
  const note = () =>
    act('noShow', table, visit, null, async (id, isWanted) => {
      await setReservationStatus(id, 'NO_SHOW');
      await finish(visit, isWanted);
    });
  const guest = table.reservation?.customerName || table.reservationCustomer || `${t('table')} ${table.number}`;
  showAlert(label, t('reservations_ask_no_show', { guest }), [
    { label: t('back'), kind: 'cancel' },
    { label, kind: 'destructive', onPress: () => void note() },
  ]);
}
