// The lists of the tickets screen, and what somebody does with a ticket or receipt from there.
import type { FastifyInstance } from 'fastify';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import type { StaffMember } from '../staff/staff.ts';
import type { Order } from './orderRecord.ts';
import { findOrder, isPaidFor, orderFor } from './orders.ts';
import { paidOnline } from './paymentTypes.ts';
import { isOpenTicket } from './tickets.ts';

const HOUR = 3_600_000;
const MOST = 200;
const OLDEST_DAYS = 61;
const WINDOW_HOURS = 48;

/** What a guest has ordered on a card ends in its bill; only what was written off is cancelled. */
const isOnBill = ({ customerCardTabId, status, cancelledAt }: Order) =>
  !!customerCardTabId && status === 'CANCELLED' && !cancelledAt;
const isCancelled = ({ status }: Order) => status === 'CANCELLED';
const isOpenBill = (order: Order) => !!order.customerCardTabId && !order.ticketNumber && !isPaidFor(order);
const isRefunded = ({ status }: Order) => status === 'REFUNDED' || status === 'PARTIALLY_REFUNDED';

const tabs: Record<string, (order: Order) => boolean> = {
  bon: isOpenTicket,
  done: (order) => !isOpenTicket(order) && !isCancelled(order) && !isOpenBill(order),
  storno: isCancelled,
  return: isRefunded,
  all: () => true,
};

const leads = ({ role, permissions }: StaffMember) =>
  role === 'RESTAURANT_OWNER' || permissions['pos.reports'] === true;

/** Sold at a register, or ordered elsewhere and paid there: then its money can go back there too. */
const isRegisters = ({ source, payments }: Order): boolean =>
  source.startsWith('POS') || payments.some(({ paymentType }) => paymentType.id !== paidOnline.id);

/** Whoever comes back with a question has just paid, however long the table was open. */
const listedAt = ({ ticketPaidAt, createdAt }: Order): string => ticketPaidAt ?? createdAt;

interface Asked {
  tab?: string;
  hours?: string;
  from?: string;
  to?: string;
  search?: string;
  lang?: string;
}

function listed(shop: Shop, staff: StaffMember, { tab = '', hours, from, to, search }: Asked): Order[] {
  const belongs = tabs[tab];
  if (!belongs) throw new Refusal(400, 'invalid_request', { tab });
  const now = shop.now();
  const since = from ? Date.parse(from) : now - Number(hours ?? WINDOW_HOURS) * HOUR;
  if ((from || search || Number(hours) > WINDOW_HOURS) && !leads(staff))
    throw new Refusal(403, 'receipts_history_forbidden');
  if (now - since > OLDEST_DAYS * 24 * HOUR) throw new Refusal(400, 'receipts_history_too_old');
  const until = to ? Date.parse(to) : now;
  const words = search?.toLowerCase();
  return shop.orders
    .filter((order) => isRegisters(order) && !isOnBill(order) && belongs(order))
    .filter((order) => {
      const at = Date.parse(listedAt(order));
      // Open tickets are listed however old they are, but not under another day.
      return (isOpenTicket(order) && !from) || (at >= since && at <= until);
    })
    .filter(
      ({ orderNumber, ticketNumber, referenceNumber, customerName }) =>
        !words ||
        [orderNumber, ticketNumber, referenceNumber, customerName].some((text) => text?.toLowerCase().includes(words)),
    )
    .toSorted((one, other) => listedAt(other).localeCompare(listedAt(one)))
    .slice(0, MOST);
}

export function serveTicketList(app: FastifyInstance, shop: Shop): void {
  app.get<{ Querystring: Asked }>('/pos/tickets', ({ query, staff }) =>
    listed(shop, staff, query).map((order) => orderFor(shop, staff, order, query.lang)),
  );
  app.post<{ Body: { olderThanMinutes?: number } }>('/pos/tickets/expire', ({ body, staff }) => {
    if (!leads(staff)) throw new Refusal(403, 'tickets_expire_forbidden');
    const until = shop.now() - (body?.olderThanMinutes ?? 0) * 60_000;
    // What is on a guest's card is paid with its tab.
    const old = shop.orders.filter(
      (order) => isOpenTicket(order) && !order.customerCardTabId && Date.parse(order.createdAt) < until,
    );
    for (const order of old) {
      order.status = 'CANCELLED';
      delete order.ticketStatus;
    }
    return { expired: old.length };
  });

  app.post<{ Params: { id: string }; Body: { orderItemId?: string; email?: string } }>(
    '/pos/orders/:id/certificate-email',
    ({ params, body }) => {
      if (!shop.features.jewelryMode) throw new Refusal(409, 'jewelry_mode_required');
      if (!body?.email) throw new Refusal(400, 'email_required');
      if (!/^\S+@\S+\.\S+$/.test(body.email)) throw new Refusal(400, 'invalid_email');
      const item = findOrder(shop, params.id).items.find(({ id }) => id === body.orderItemId);
      if (!item?.productId) throw new Refusal(404, 'not_found');
      shop.sentReceipts.push({ orderId: params.id, ...body });
      return { certificateNumber: `Z-${shop.sentReceipts.length}` };
    },
  );
  app.post<{ Body: { orderId?: string; ownerPassword?: string } }>('/pos/vouchers/reprint', ({ body }) => {
    const owner = shop.staff.find(({ role }) => role === 'RESTAURANT_OWNER');
    if (!body?.ownerPassword || body.ownerPassword !== owner?.password)
      throw new Refusal(403, 'invalid_owner_password');
    const cards = shop.vouchers.filter(({ orderId }) => orderId === body.orderId);
    if (!cards.length) throw new Refusal(404, 'no_giftcards_for_order');
    return { cards };
  });
}
