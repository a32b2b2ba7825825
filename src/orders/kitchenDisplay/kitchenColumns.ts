import { linesBeyond } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { isScheduledOrder } from '../../service/orders/scheduledOrder.ts';

/** The steps of an order through the kitchen, as the display shows them. */

export interface KitchenColumn {
  key: 'new' | 'preparing' | 'ready';
  titleKey: string;
  statuses: readonly string[];
  /** What the button of its cards sets. */
  next: string;
}

export const KITCHEN_COLUMNS: readonly KitchenColumn[] = [
  // Accepted in the popup, an order is as new to the kitchen as one that was confirmed on the orders screen.
  { key: 'new', titleKey: 'kds_new', statuses: ['SUBMITTED', 'ACCEPTED', 'CONFIRMED'], next: 'PREPARING' },
  { key: 'preparing', titleKey: 'kds_preparing', statuses: ['PREPARING'], next: 'READY' },
  {
    key: 'ready',
    titleKey: 'kds_ready',
    statuses: ['READY', 'DISPATCHED', 'OUT_FOR_DELIVERY', 'DELIVERED'],
    next: 'COMPLETED',
  },
];

const columnOf = ({ status }: OrderRecord) => KITCHEN_COLUMNS.find(({ statuses }) => statuses.includes(status ?? ''));

/** By order, how many of each dish the kitchen has started. */
export type StartedDishes = Readonly<Record<string, Record<string, number>>>;

export const isYetToStart = (order: OrderRecord): boolean => columnOf(order)?.key === 'new';

const NONE: readonly OrderLine[] = [];

/** What was ordered since the kitchen has started an order. */
export function orderedSince(order: OrderRecord, started: StartedDishes): readonly OrderLine[] {
  const units = started[order.id];
  const lines = units && !isYetToStart(order) ? linesBeyond(units, order.items ?? []) : NONE;
  return lines.length ? lines : NONE;
}

/** An order that has grown is new again, whatever the service calls it. */
export const ordersIn = (
  { key }: KitchenColumn,
  orders: readonly OrderRecord[],
  started: StartedDishes,
): OrderRecord[] =>
  orders.filter((order) => {
    const column = columnOf(order);
    return column && (orderedSince(order, started).length ? 'new' : column.key) === key;
  });

export const isUrgent = ({ priority }: OrderRecord): boolean => priority === 'URGENT' || priority === 'HIGH';

const ageOf = ({ createdAt }: OrderRecord): number => Date.parse(createdAt ?? '') || Number.POSITIVE_INFINITY;

/** The order of a column that comes next: an urgent one, else the oldest that is not for later. */
export function nextInColumn(orders: readonly OrderRecord[]): OrderRecord | undefined {
  const urgent = orders.filter(isUrgent);
  const now = urgent.length ? urgent : orders.filter((order) => !isScheduledOrder(order));
  return now.toSorted((one, other) => ageOf(one) - ageOf(other))[0];
}

/** "12m", "1h 5m"; nothing under a minute. */
export function ageText({ createdAt }: OrderRecord, now: number): string {
  const minutes = Math.floor((now - Date.parse(createdAt ?? '')) / 60_000);
  if (!(minutes >= 1)) return '';
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}

/** The number that the kitchen calls an order by. */
export const orderLabelOf = ({ ticketNumber, orderNumber }: OrderRecord): string => ticketNumber || orderNumber || '';
