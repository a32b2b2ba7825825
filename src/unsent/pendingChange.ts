import { useLanguageStore } from '../i18n/languageStore.ts';
import { showAlert } from '../platform/notices.ts';
import { fieldsOf } from '../platform/outsideData.ts';
import { useOrdersStore } from '../service/orders/ordersStore.ts';
import { decodedSegment, type OfflineQueueEntry } from '../service/queue/offlineQueueEntry.ts';
import { useOfflineQueueStore } from '../service/queue/offlineQueueStore.ts';
import { stuckOf } from '../service/queue/offlineSync.ts';
import { isParkEntry } from '../service/queue/ticketSaves.ts';
import { savedTicketIdOf } from './waitingTicketSave.ts';

/** A ticket, an order, or only the id of one. */
interface SomeTicket {
  orderId?: string | null;
  id?: string | null;
  ticketNumber?: string | null;
}

/** A write of this register that the service does not have yet: what the service says of the ticket is out of date. */
export interface PendingChange {
  entryId: string;
  kind: 'repark' | 'void' | 'split' | 'pay' | 'ticket';
  /** "failed": the service refused it, and the user has to decide. */
  source: 'failed' | 'queue';
  createdAt: number;
}

function kindFor(entry: OfflineQueueEntry, orderId: string, ticketNumber: string): PendingChange['kind'] | undefined {
  if (isParkEntry(entry)) return orderId && savedTicketIdOf(entry) === orderId ? 'repark' : undefined;
  const path = entry.url.split('?')[0] ?? '';
  const [, room, id = '', action = ''] = /^\/pos\/(orders|tickets)\/([^/]+)\/([^/]+)/.exec(path) ?? [];
  const wanted = room === 'orders' ? orderId : ticketNumber;
  if (!wanted || decodedSegment(id) !== wanted) return undefined;
  if (room === 'tickets') return action === 'pay' ? 'pay' : 'ticket';
  return action === 'void' ? 'void' : action === 'split-update' ? 'split' : undefined;
}

export function pendingChangeForTicket(
  queue: readonly OfflineQueueEntry[],
  failed: readonly OfflineQueueEntry[],
  ticket: SomeTicket | null | undefined,
): PendingChange | null {
  const orderId = String(ticket?.orderId || ticket?.id || '');
  const ticketNumber = String(ticket?.ticketNumber ?? '');
  for (const [source, entries] of [['failed', failed] as const, ['queue', queue] as const])
    for (const entry of entries) {
      const kind = kindFor(entry, orderId, ticketNumber);
      if (kind) return { entryId: entry.id, kind, source, createdAt: entry.createdAt };
    }
  return null;
}

/**
 * True, and said, while a change or payment of the ticket waits here: changed or paid now, it would be booked twice. The cart
 * takes over what waiting saves make of a ticket, and its next save and payment go behind them.
 */
export function alertIfTicketPendingOffline(ticket: SomeTicket | null | undefined, isForCart = false): boolean {
  const { queue: waiting, failed } = useOfflineQueueStore.getState();
  const queue = isForCart ? waiting.filter((entry) => !isParkEntry(entry)) : waiting;
  if (!ticket || (!queue.length && !failed.length)) return false;
  const orderId = ticket.orderId || ticket.id;
  const known = useOrdersStore.getState().posOrders.find(({ id }) => id === orderId);
  const ticketNumber = ticket.ticketNumber || known?.ticketNumber;
  const pending = pendingChangeForTicket(queue, failed, { orderId, ticketNumber });
  if (pending) showPendingChange(pending);
  return !!pending;
}

/** The same for what a guest runs up on a card: a bill without the order that waits here would end the card, and nobody pay it. */
export function alertIfTabPendingOffline({ id, orders }: { id: string; orders: readonly SomeTicket[] }): boolean {
  if (orders.some((order) => alertIfTicketPendingOffline(order))) return true;
  const { queue, failed } = useOfflineQueueStore.getState();
  const isOnTab = (entry: OfflineQueueEntry) => isParkEntry(entry) && fieldsOf(entry.data).customerCardTabId === id;
  const refused = failed.find(isOnTab);
  const entry = refused ?? queue.find(isOnTab);
  if (entry) showPendingChange({ source: refused ? 'failed' : 'queue', entryId: entry.id });
  return !!entry;
}

export function showPendingChange({ source, entryId }: Pick<PendingChange, 'source' | 'entryId'>): void {
  const { t } = useLanguageStore.getState();
  const isStuck = stuckOf(useOfflineQueueStore.getState().queue).some(({ id }) => id === entryId);
  const title = t(isStuck ? 'offline_queue_title' : 'ticket_pending_offline_title');
  const ofQueue = isStuck ? 'pending_park_stuck' : 'ticket_pending_offline_msg';
  showAlert(title, t(source === 'failed' ? 'ticket_pending_failed_msg' : ofQueue), [{ label: t('close') }]);
}
