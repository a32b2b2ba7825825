import { fieldsOf } from '../platform/outsideData.ts';
import { storedTable } from '../platform/storedValues.ts';
import { surely } from '../platform/surely.ts';
import { getPrintedSnapshot } from '../printing/kitchen/printedLines.ts';
import { getAutoPrintChannelEnabled } from '../printing/printSwitches.ts';
import { api } from '../service/api.ts';
import { aggregate } from '../service/orders/lineUnits.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { isOrderClosed } from '../service/orders/payable.ts';
import { readOrders } from '../service/orders/readOrder.ts';
import { getSocket } from '../service/realtime.ts';
import { serviceNow } from '../service/serviceClock.ts';
import { currentLocation } from '../session/authStore.ts';
import { maybeAutoPrintIncomingOrder } from './autoPrint.ts';
import { followMovesTo } from './movedElsewhere.ts';
import { maybeAutoPrintPaidReceipt } from './paidReceiptPrint.ts';
import { printPartPaidElsewhere } from './partPaidElsewhere.ts';
import { maybeAutoPrintRemoteTicketDelta } from './remoteTicketPrint.ts';

/*
 * What reached the shop while this register was off, signed out or without network: no event will tell of it any more.
 * Whatever came since the register last heard everything, and has no bon here, is printed as if it came now.
 */

const OLDEST_MS = 7200000;
const OVERLAP_MS = 60000;

/** By location: until when this register has heard of all orders, by the service's clock. */
const seenUntil = storedTable('orders_seen_until_v1', (at) => (Number.isFinite(at) ? Number(at) : undefined));

/** Since when something may have been missed; infinity for a register that is new to the location. */
async function missedSince(): Promise<number> {
  const all = await surely(seenUntil.read);
  return Math.max(all[currentLocation() ?? ''] ?? Number.POSITIVE_INFINITY, serviceNow() - OLDEST_MS);
}

const isSince = (time: string | null | undefined, since: number): boolean => Date.parse(time ?? '') >= since;

/** Of the kiosk or a table's code, and nothing is to be waited for. */
const isOpenSelfOrder = (order: OrderRecord): boolean =>
  (order.source === 'KIOSK' || order.source === 'QR') &&
  order.status !== 'COMPLETED' &&
  !isOrderClosed(order) &&
  !(order.paymentMethod === 'card' && !order.paymentIntentId);

/** Orders that a check has sent to the printers: once is enough. */
const sent = new Set<string>();

/** Whether a ticket came while this register could not hear of it, and has no bon here. */
export const isMissedTicket = async (ticket: OrderRecord): Promise<boolean> =>
  isSince(ticket.createdAt, await missedSince()) && (await getPrintedSnapshot(ticket.id)) === null;

/** What was missed and is on its way to the printers: until it is there, a power cut would make it be missed again. */
const underWay = new Set<Promise<void>>();

function follow(print: Promise<void>): void {
  underWay.add(print);
  void print.finally(() => underWay.delete(print));
}

/** Whether the tickets were looked at since the channel last connected. */
let areTicketsKnown = false;

async function printMissedTicket(ticket: OrderRecord, since: number): Promise<void> {
  const printed = await getPrintedSnapshot(ticket.id);
  if (!printed) {
    // One that dishes were taken to from another table is a ticket as well.
    if (ticket.source?.startsWith('POS') && isSince(ticket.createdAt, since))
      follow(maybeAutoPrintIncomingOrder({ ...ticket, source: 'POS_TICKET' }));
    return;
  }
  const ordered = aggregate(ticket.items);
  const isChanged = [...Object.keys(printed), ...Object.keys(ordered)].some((key) => printed[key] !== ordered[key]);
  if (isChanged && isSince(ticket.updatedAt, since)) follow(maybeAutoPrintRemoteTicketDelta(ticket.id));
}

/** What guests have paid apart at registers without printers. */
async function printMissedParts(since: number): Promise<void> {
  const { data } = await api.get('/pos/orders');
  for (const order of readOrders(fieldsOf(data).orders ?? data))
    if (order.fromSplitTicketId && isSince(order.createdAt, since)) follow(printPartPaidElsewhere(order));
}

/**
 * Prints the tickets that a handheld opened or changed while the event channel was down. They come by event only, so each
 * connect looks for them; one that fails is made up for by the next check of the orders.
 */
export async function printMissedTickets(): Promise<void> {
  areTicketsKnown = false;
  try {
    const since = await missedSince();
    if (Number.isFinite(since) && (await getAutoPrintChannelEnabled('quindle'))) {
      const lists = await Promise.all(['bon', 'done'].map((tab) => api.get('/pos/tickets', { params: { tab } })));
      if (!lists.every(({ data }) => Array.isArray(data))) return;
      for (const ticket of lists.flatMap(({ data }) => readOrders(data))) {
        // What a guest has paid apart is no ticket.
        if (!ticket.ticketNumber) continue;
        await followMovesTo(ticket);
        await printMissedTicket(ticket, since);
      }
      await printMissedParts(since);
    }
    areTicketsKnown = true;
  } catch {
    // The next check of the orders tries again.
  }
}

/** Ends a check of the orders from outside: prints those among them that were missed, and notes until when all are known. */
export async function printMissedOrders(orders: readonly OrderRecord[]): Promise<void> {
  const since = await missedSince();
  for (const order of orders) {
    if (sent.has(order.id) || !isOpenSelfOrder(order) || !isSince(order.createdAt, since)) continue;
    sent.add(order.id);
    if (await getPrintedSnapshot(order.id)) continue;
    follow(maybeAutoPrintIncomingOrder(order));
    void maybeAutoPrintPaidReceipt(order);
  }
  if (!getSocket()?.connected) return;
  if (!areTicketsKnown) await printMissedTickets();
  const location = currentLocation();
  if (!areTicketsKnown || !location || underWay.size) return;
  const until = serviceNow() - OVERLAP_MS;
  await seenUntil.change((all) => ({ ...all, [location]: until }));
}
