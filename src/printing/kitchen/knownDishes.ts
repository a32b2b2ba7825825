import { now } from '../../platform/clock.ts';
import { isRecord } from '../../platform/outsideData.ts';
import { storedRecords } from '../../platform/storedValues.ts';
import { aggregate, divided, linesBeyond } from '../../service/orders/lineUnits.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { getAutoPrintChannelEnabled } from '../printSwitches.ts';
import type { Untold } from './untold.ts';

/*
 * What the kitchen has got of orders that nobody enters here: of the web, the kiosk and handhelds, where this register prints
 * for these. Of all others it has got what they list, since whoever changes one tells the kitchen.
 */

interface KnownOrder {
  at: number;
  items: readonly OrderLine[];
  /** Of the state of the order that it goes by. */
  updatedAt?: string | null | undefined;
}

const KEPT_MS = 259200000;
const MOST_KEPT = 300;

const orders = storedRecords<KnownOrder>('kitchen_known_v1:', (value) =>
  isRecord(value) && Number.isFinite(value.at) && Array.isArray(value.items)
    ? (value as unknown as KnownOrder)
    : undefined,
);

export async function knownOrders(): Promise<string[]> {
  await orders.read().catch(() => {});
  return orders.names();
}

/** The dishes that the kitchen has got of an order; null where this register keeps no record of it. */
export async function knownDishes(orderId: string): Promise<readonly OrderLine[] | null> {
  await orders.read().catch(() => {});
  return orders.current(orderId)?.items ?? null;
}

function forgetOld(): void {
  const atOf = (orderId: string) => orders.current(orderId)?.at ?? 0;
  const newestFirst = orders.names().sort((one, other) => atOf(other) - atOf(one));
  for (const [position, orderId] of newestFirst.entries())
    if (position >= MOST_KEPT || now() - atOf(orderId) >= KEPT_MS) void orders.change(orderId, () => null);
}

/** What a bon shows of a line: the record holds no prices. */
const dishOf = (line: OrderLine): OrderLine => {
  const { productId, productName, categoryId, quantity, optionsText, note, course, measuredQty, unit } = line;
  const dish = { productId, productName, categoryId, quantity, optionsText, note, course, measuredQty, unit };
  return Object.fromEntries(Object.entries(dish).filter(([, value]) => value != null)) as OrderLine;
};

/** What was read or heard of an order may be older than the state that the record goes by. */
export const isOutdated = ({ id, updatedAt }: OrderRecord): boolean =>
  (updatedAt ?? '') < (orders.current(id)?.updatedAt ?? '');
export const isLater = ({ id, updatedAt }: OrderRecord): boolean =>
  (updatedAt ?? '') > (orders.current(id)?.updatedAt ?? '');

/** From now on the kitchen has got these of an order. Answers whether it is on disk. */
export function know({ id, updatedAt }: OrderRecord, dishes: readonly OrderLine[]): Promise<boolean> {
  if (!orders.current(id)) forgetOld();
  return orders.change(id, () => ({ at: now(), updatedAt, items: dishes.map(dishOf) }));
}

/** What left an order last, by its id. */
const left = new Map<string, { updatedAt: string; dishes: OrderLine[] }>();

/** Takes off the record what has left an order, and answers with that: it was paid apart, moved or taken off. */
export async function followOff(order: OrderRecord): Promise<OrderLine[]> {
  const { id, items, updatedAt } = order;
  const [there, dishes] = divided(aggregate(items), (await knownDishes(id)) ?? []);
  if (!dishes.length || isOutdated(order)) return [];
  left.set(id, { updatedAt: updatedAt ?? '', dishes });
  void know(order, there);
  return dishes;
}

/** Whoever has saved the order as it is without some dishes has taken them off: a payment or a move would have changed it since. */
export function takenOffBy({ id, updatedAt }: OrderRecord): OrderLine[] {
  const off = left.get(id);
  left.delete(id);
  return off && off.updatedAt === updatedAt ? off.dishes : [];
}

/** Whether this register keeps a record of the order, although it was changed here. */
const isKept = async ({ source, ticketNumber }: OrderRecord): Promise<boolean> =>
  !!source && (!source.startsWith('POS') || (!!ticketNumber && (await getAutoPrintChannelEnabled('quindle'))));

/**
 * An order was changed here. The news of it may have been faster, and noted it already: so the record has never more of a dish
 * than the order lists.
 */
export async function noteOwnChange(
  { by, printerId }: Untold,
  order: OrderRecord,
  { before, after }: { before: readonly OrderLine[]; after: readonly OrderLine[] },
): Promise<void> {
  if (by === 'others' || printerId || !(await isKept(order))) return;
  // What is off by this change, the kitchen hears from here.
  left.delete(order.id);
  const known = (await knownDishes(order.id)) ?? before;
  const all = [...known, ...linesBeyond(aggregate(before), after)];
  await know(order, divided(aggregate(order.items ?? after), all)[0]);
}
