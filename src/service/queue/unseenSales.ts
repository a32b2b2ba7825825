import { fieldsOf } from '../../platform/outsideData.ts';
import { storedList } from '../../platform/storedValues.ts';
import { surely } from '../../platform/surely.ts';
import { type ApiAnswer, statusOf } from '../apiFailure.ts';
import type { OrderRecord } from '../orders/orderRecord.ts';
import { isOrderClosed } from '../orders/payable.ts';
import { type OfflineQueueEntry, readEntry } from './offlineQueueEntry.ts';

/*
 * A new sale at which the service failed may be booked all the same. While it is in the cart, it is sent again under its key,
 * and whoever pays there learns of it. Should the register end before that, the next start asks what became of the sale: staff
 * would ring it up again.
 */

const unseen = storedList('pos_unseen_sales_v1', readEntry);
const ofThisRun = new Set<string>();
/** Those that earlier runs left, until the service has said whether it knows them. */
let earlier: OfflineQueueEntry[] = [];

const without = (sales: OfflineQueueEntry[], id: string) => sales.filter((sale) => sale.id !== id);

export async function readUnseenSales(): Promise<void> {
  earlier = (await surely(unseen.read)).filter(({ id }) => !ofThisRun.has(id));
}

/** Answers once it is on disk; other writes are known from the ticket or order that they change. */
export async function noteUnseenSale(sale: OfflineQueueEntry): Promise<void> {
  if (sale.method.toUpperCase() !== 'POST' || sale.url !== '/pos/orders') return;
  ofThisRun.add(sale.id);
  await unseen.change((sales) => [...without(sales, sale.id), sale]);
}

/** Somebody has learned what became of it, or will. */
export function forgetUnseenSale(id: string): void {
  earlier = without(earlier, id);
  if (unseen.current().some((sale) => sale.id === id)) void unseen.change((sales) => without(sales, id));
}

export const countUnseenSales = (): number => earlier.length;

/** Asks the service for the sales that earlier runs left, and answers those that are booked, and not cancelled since. */
export async function findUnseenSales(
  get: (path: string) => Promise<ApiAnswer>,
  isHeld: (sale: OfflineQueueEntry) => boolean,
): Promise<OfflineQueueEntry[]> {
  const booked: OfflineQueueEntry[] = [];
  for (const sale of earlier.filter((each) => !isHeld(each))) {
    const isBooked = await get(`/pos/orders/${encodeURIComponent(sale.id)}`).then(
      ({ data }) => !!fieldsOf(data).id && !isOrderClosed(data as OrderRecord),
      (error) => (statusOf(error) === 404 ? false : undefined),
    );
    if (isBooked) booked.push(sale);
    else if (isBooked === false) forgetUnseenSale(sale.id);
  }
  earlier = earlier.filter((sale) => !booked.includes(sale));
  return booked;
}
