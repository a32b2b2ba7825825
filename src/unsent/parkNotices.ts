import { useLanguageStore } from '../i18n/languageStore.ts';
import { amountOf, formatFrancs } from '../money.ts';
import { showAlert } from '../platform/notices.ts';
import { fieldsOf, recordsOf, textOf, textOrNull } from '../platform/outsideData.ts';
import type { OrderLine } from '../service/orders/orderRecord.ts';
import type { OfflineQueueEntry } from '../service/queue/offlineQueueEntry.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { isQueuedOffline } from '../service/queue/queueableWrites.ts';
import { isParkEntry } from '../service/queue/ticketSaves.ts';
import { PARK_CURRENCY, type PendingParkView, pendingParksOf } from './pendingParks.ts';

/** What is about to be parked. */
interface Park {
  /** Of the ticket that it changes. */
  orderId: string | null;
  tableNumber: string | null;
  items: OrderLine[];
}

interface SimilarPark {
  park: PendingParkView;
  reason: 'table' | 'items';
}

const SHOWN_LINES = 3;

/** "Tisch 7 · 2× Tee, 1× Gipfeli · CHF 12.50". */
export function describePendingPark(
  { tableNumber, customerName, items, totalCents }: PendingParkView,
  { table, currency = PARK_CURRENCY }: { table: string; currency?: string },
): string {
  const lines = items.slice(0, SHOWN_LINES).map(({ quantity, name }) => `${quantity}× ${name}`);
  return [
    tableNumber ? `${table} ${tableNumber}` : customerName,
    lines.join(', ') + (items.length > SHOWN_LINES ? ' …' : ''),
    totalCents !== null && `${currency} ${formatFrancs(totalCents)}`,
  ]
    .filter(Boolean)
    .join(' · ');
}

/** The same for the same goods at the same prices, whatever their order. */
const goodsOf = (lines: unknown): string =>
  recordsOf(lines)
    .map(({ productId, productName, quantity, optionsText, lineSubtotalCents }) =>
      [
        textOf(productId) || textOf(productName),
        amountOf(quantity),
        textOf(optionsText),
        amountOf(lineSubtotalCents),
      ].join('|'),
    )
    .sort()
    .join('#');

/** A new ticket that waits for the service and may be the one that somebody is about to park once more. */
export function findSimilarPendingPark(
  queue: readonly OfflineQueueEntry[],
  { orderId, tableNumber, items }: Park,
): SimilarPark | null {
  if (orderId) return null;
  const isSimilar = ({ data }: OfflineQueueEntry): boolean => {
    const waiting = fieldsOf(data);
    if (textOrNull(waiting.orderId)) return false;
    const waitingTable = textOrNull(waiting.tableNumber);
    if (tableNumber || waitingTable) return waitingTable === tableNumber;
    return items.length > 0 && goodsOf(waiting.items) === goodsOf(items);
  };
  const similar = queue.find((entry) => isParkEntry(entry) && isSimilar(entry));
  const [park] = similar ? pendingParksOf([similar]) : [];
  return park ? { park, reason: tableNumber ? 'table' : 'items' } : null;
}

/** Asks before a ticket is parked that may wait for the service already. */
export function confirmParkDespitePending(park: Park): Promise<boolean> {
  const similar = findSimilarPendingPark(useOfflineQueueStore.getState().queue, park);
  if (!similar) return Promise.resolve(true);
  const { t } = useLanguageStore.getState();
  const summary = describePendingPark(similar.park, { table: t('table') });
  return new Promise((resolve) =>
    showAlert(t('park_duplicate_title'), t(`park_duplicate_${similar.reason}_msg`, { summary }), [
      { label: t('cancel'), kind: 'cancel', onPress: () => resolve(false) },
      { label: t('park_duplicate_confirm'), onPress: () => resolve(true) },
    ]),
  );
}

/** True, and said, when a ticket could only be kept here: nobody should type it in again. */
export function handleParkQueuedResponse(
  answer: unknown,
  { reparkTicketNumber: ticket, onRead }: { reparkTicketNumber: string | null; onRead?: (() => void) | undefined },
): boolean {
  if (!isQueuedOffline(answer)) return false;
  const { t } = useLanguageStore.getState();
  showAlert(t('park_offline_title'), ticket ? t('park_offline_repark_msg', { ticket }) : t('park_offline_msg'), [
    { label: t('close'), ...(onRead && { onPress: onRead }) },
  ]);
  return true;
}
