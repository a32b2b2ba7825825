import { normalizeStatus, ORDER_STATUS_FLOW, type OrderRecord } from '../../service/orders/orderRecord.ts';
import { isOrderAlreadyPaid } from '../../service/orders/payable.ts';

/** What the orders screen shows of all orders, and in which order. */

export type OrdersFilter = 'active' | 'completed' | 'cancelled' | 'all';

type OrderGroup = Exclude<OrdersFilter, 'all'> | 'other';

/** From the top of the list to its end. */
const RANKS: readonly OrderGroup[] = ['active', 'completed', 'cancelled', 'other'];

export function orderGroup({ status }: OrderRecord): OrderGroup {
  const text = status ?? '';
  if (text === 'COMPLETED' || text === 'PAID') return 'completed';
  if (text === 'CANCELLED' || text === 'CANCELED') return 'cancelled';
  return ORDER_STATUS_FLOW.includes(normalizeStatus(text)) ? 'active' : 'other';
}

/** All orders of these lists, each once: the first copy counts. */
export function mergeOrders(...lists: (readonly OrderRecord[])[]): OrderRecord[] {
  const merged = new Map<string, OrderRecord>();
  for (const order of lists.flat()) if (order.id && !merged.has(order.id)) merged.set(order.id, order);
  return [...merged.values()];
}

const SEARCHED = ['orderNumber', 'ticketNumber', 'customerName', 'tableNumber'] as const;

export function visibleOrders(orders: readonly OrderRecord[], filter: OrdersFilter, search: string): OrderRecord[] {
  const text = search.toLowerCase();
  const isFound = (order: OrderRecord) =>
    !text.trim() ||
    SEARCHED.some((field) =>
      String(order[field] ?? '')
        .toLowerCase()
        .includes(text),
    );
  return orders
    .map((order) => ({ order, group: orderGroup(order), time: Date.parse(order.createdAt ?? '') || 0 }))
    .filter(({ order, group }) => (filter === 'all' || group === filter) && isFound(order))
    .sort((one, other) => RANKS.indexOf(one.group) - RANKS.indexOf(other.group) || other.time - one.time)
    .map(({ order }) => order);
}

export const countOpenOrders = (orders: readonly OrderRecord[]): number =>
  orders.filter((order) => orderGroup(order) === 'active').length;

/** Where the service says whether an order is paid, that counts. */
export const isOrderPaid = (order: OrderRecord): boolean =>
  order.paymentStatus ? order.paymentStatus === 'BEZAHLT' : isOrderAlreadyPaid(order);

export function sourceKind({ source, ticketNumber }: OrderRecord): 'online' | 'pos' | 'kiosk' {
  const name = (source ?? '').toUpperCase();
  if (name === 'KIOSK') return 'kiosk';
  return name.startsWith('POS') || (!name && ticketNumber) ? 'pos' : 'online';
}
