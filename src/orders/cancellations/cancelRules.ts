import { isRecord } from '../../platform/outsideData.ts';
import { type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import { isScheduledOrder } from '../../service/orders/scheduledOrder.ts';
import type { OrderCancelledEvent } from '../../service/realtime.ts';

/** How the register heard of an order. Only the event of a cancellation says for sure that one has just happened. */
export type HeardVia = 'poll' | 'socket_order' | 'socket_cancelled';

export const REPORTED_TTL_MS = 604800000;
export const REPORTED_MAX = 300;
export const FALLBACK_MAX_AGE_MS = 86400000;

const word = (value: unknown): string => (typeof value === 'string' ? value.trim().toUpperCase() : '');

const hasId = (order: unknown): order is OrderRecord =>
  isRecord(order) && typeof order.id === 'string' && order.id !== '';

export const isCancelledStatus = (status: unknown): boolean => ['CANCELLED', 'CANCELED'].includes(word(status));

export const isPosSource = (source: unknown): boolean => word(source).startsWith('POS');

/** Who cancelled, in lower case; the event knows it better than the order. */
export const cancelledByOf = (order: OrderRecord, event?: Partial<OrderCancelledEvent>): string =>
  (word(event?.cancelledBy) || word(order.cancelledBy)).toLowerCase();

/** Whether this tells of an order from outside that its customer has cancelled. */
export function isCustomerCancel(order: unknown, via: HeardVia, event?: Partial<OrderCancelledEvent>): boolean {
  if (!hasId(order) || isPosSource(order.source) || cancelledByOf(order, event) !== 'customer') return false;
  if (via !== 'socket_cancelled') return isCancelledStatus(order.status);
  // Nobody has ever heard of a draft.
  return event?.previousStatus !== 'DRAFT' && (!order.status || isCancelledStatus(order.status));
}

/** Whether an order waits for somebody to accept it. */
export const isWaitingOrder = (order: unknown): boolean =>
  hasId(order) &&
  order.status === 'SUBMITTED' &&
  !isPosSource(order.source) &&
  (order.paymentMethod !== 'card' || !!order.paymentIntentId);

/** Long cancelled, and not for a day to come: nobody needs to hear of it any more. */
export function isStaleForFallback(order: OrderRecord, now: number): boolean {
  const age = now - Date.parse(order.cancelledAt ?? '');
  const isStillToCome = isScheduledOrder(order) && Date.parse(order.scheduledFor ?? '') > now;
  return age > FALLBACK_MAX_AGE_MS && !isStillToCome;
}

/** The newer record over the older one, which keeps its lines when the newer one has none. */
export function newerOrder(older: OrderRecord | null, newer: OrderRecord | null): OrderRecord | null {
  if (!older || !newer) return newer ?? older;
  const news = Object.fromEntries(Object.entries(newer).filter(([, value]) => value !== undefined));
  return { ...older, ...news, items: (newer.items?.length || !older.items ? newer.items : older.items) ?? null };
}

/** What is remembered of the announced orders: not for longer than a week, and not more than the newest 300. */
export const pruneReported = (reported: Readonly<Record<string, unknown>>, now: number): Record<string, number> =>
  Object.fromEntries(
    Object.entries(reported)
      .filter((entry): entry is [string, number] => entry[0] !== '' && Number.isFinite(entry[1]))
      .filter(([, at]) => now - at < REPORTED_TTL_MS)
      .sort(([, one], [, other]) => other - one)
      .slice(0, REPORTED_MAX),
  );

/** The number under which staff look for the order. */
export const bonOrderNumber = orderDisplayNumber;
