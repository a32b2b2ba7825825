// What the shop orders for one customer, or keeps back from its showcase.
import type { FastifyInstance } from 'fastify';
import { sum } from '../goods/prices.ts';
import { noteContact } from '../guests/contacts.ts';
import { comparablePhone } from '../guests/people.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Order } from '../sales/orderRecord.ts';
import { findOrder, isPaidFor, nextNumber } from '../sales/orders.ts';
import type { Shop } from '../shop.ts';
import { endReservation, findStock, reserveStock } from '../stock/stock.ts';

export type SpecialOrderStatus = 'ORDERED' | 'ARRIVED' | 'PICKED_UP' | 'CANCELLED';

export interface SpecialOrder {
  id: string;
  specialNumber: string;
  /** "LAYAWAY": a piece from the showcase that is kept back. */
  kind: 'ORDER' | 'LAYAWAY';
  status: SpecialOrderStatus;
  customerName: string;
  customerPhone: string | null;
  customerEmail: string;
  street?: string;
  postalCode?: string;
  city?: string;
  description: string;
  targetCents?: number;
  notes?: string;
  createdAt: string;
  /** The sale that paid it. */
  orderId?: string;
  productId?: string;
  reservedQty?: number;
  /** What each sale has brought in for it. */
  deposits: { orderId: string; cents: number }[];
  statusLog: { status: SpecialOrderStatus | 'DEPOSIT'; at: string; by: string }[];
}

/** The only changes that staff can make. */
const nextStatuses: Record<SpecialOrderStatus, SpecialOrderStatus[]> = {
  ORDERED: ['ARRIVED', 'CANCELLED'],
  ARRIVED: ['CANCELLED'],
  PICKED_UP: [],
  CANCELLED: [],
};

/** What went back to the customer of the lines that name this special order. */
const returnedCents = ({ items, status, totalGrossCents }: Order, number: string): number =>
  status === 'CANCELLED'
    ? totalGrossCents
    : sum(
        items
          .filter(({ productName }) => productName.includes(number))
          .map(({ lineGrossCents, quantity, refundedQuantity }) => (lineGrossCents * refundedQuantity) / quantity),
      );

/** As registers see it. A deposit that was given back counts no more. */
function recordOf(shop: Shop, order: SpecialOrder) {
  const { deposits, productId: _, reservedQty: __, ...record } = order;
  const left = deposits.map(({ orderId, cents }) => {
    const sale = shop.orders.find(({ id }) => id === orderId);
    return sale ? Math.max(0, cents - returnedCents(sale, order.specialNumber)) : cents;
  });
  return { ...record, depositCents: sum(left) };
}

interface IntakeBody {
  customerName?: string;
  customerPhone?: string;
  customerEmail?: string;
  description?: string;
  targetCents?: number;
  notes?: string;
  street?: string;
  postalCode?: string;
  city?: string;
  productId?: string;
  reservedQty?: number;
}

type ById = { Params: { id: string } };

export function serveSpecialOrders(app: FastifyInstance, shop: Shop): void {
  const find = (wanted: string): SpecialOrder => {
    const found = shop.specialOrders.find(({ id }) => id === wanted);
    if (!found) throw new Refusal(404, 'special_order_not_found');
    return found;
  };
  /** Kept back for this customer until it goes home, or nobody wants it any more. */
  const releaseStock = (
    { productId, reservedQty = 1, specialNumber }: SpecialOrder,
    by: string,
    isFetched: boolean,
  ) => {
    const goods = { productId, quantity: reservedQty, userName: by, notes: specialNumber };
    if (productId) endReservation(shop, goods, { isFetched });
  };
  const note = (order: SpecialOrder, status: SpecialOrder['statusLog'][number]['status'], by: string) => {
    order.statusLog.push({ status, at: new Date(shop.now()).toISOString(), by });
    return recordOf(shop, order);
  };

  app.get<{ Querystring: { status?: string; search?: string } }>('/pos/special-orders', ({ query }) => {
    const search = query.search?.trim().toLowerCase() ?? '';
    const number = comparablePhone(search);
    const isFound = ({ specialNumber, customerName, customerPhone }: SpecialOrder) =>
      `${specialNumber} ${customerName}`.toLowerCase().includes(search) ||
      (number !== undefined && comparablePhone(customerPhone ?? '') === number);
    return {
      specialOrders: shop.specialOrders
        .filter((order) => (!query.status || order.status === query.status) && isFound(order))
        .reverse()
        .map((order) => recordOf(shop, order)),
    };
  });

  app.post<{ Body?: IntakeBody }>('/pos/special-orders', ({ body = {}, staff }) => {
    const { customerName, customerPhone, customerEmail, description, productId, reservedQty = 1, ...more } = body;
    if (!customerEmail) throw new Refusal(400, 'email_required');
    if (!/^\S+@\S+\.\S{2,}$/.test(customerEmail)) throw new Refusal(400, 'invalid_email');
    if (!customerName || !description) throw new Refusal(400, 'invalid_request');
    if (productId && !findStock(shop, { productId })) throw new Refusal(409, 'product_not_in_stock');
    noteContact(shop, body);
    const { targetCents, notes, street, postalCode, city } = more;
    const order: SpecialOrder = {
      id: shop.id(),
      specialNumber: nextNumber(shop, 'SB'),
      kind: productId ? 'LAYAWAY' : 'ORDER',
      status: 'ORDERED',
      customerName,
      customerPhone: customerPhone ?? null,
      customerEmail,
      description,
      createdAt: new Date(shop.now()).toISOString(),
      deposits: [],
      statusLog: [],
      ...JSON.parse(JSON.stringify({ targetCents, notes, street, postalCode, city })),
      ...(productId && { productId, reservedQty }),
    };
    const kept = { productId, quantity: reservedQty, userName: staff.name, notes: order.specialNumber };
    if (productId) reserveStock(shop, kept);
    shop.specialOrders.push(order);
    return note(order, 'ORDERED', staff.name);
  });

  app.put<ById & { Body?: { status?: SpecialOrderStatus } }>('/pos/special-orders/:id/status', (request) => {
    const order = find(request.params.id);
    const status = request.body?.status;
    if (!status || !nextStatuses[order.status].includes(status)) throw new Refusal(409, 'invalid_status_transition');
    order.status = status;
    if (status === 'CANCELLED') releaseStock(order, request.staff.name, false);
    return note(order, status, request.staff.name);
  });

  app.put<ById & { Body?: { orderId?: string } }>('/pos/special-orders/:id/link-order', ({ params, body }) => {
    const order = find(params.id);
    order.orderId = findOrder(shop, body?.orderId ?? '').id;
    return recordOf(shop, order);
  });

  app.put<ById & { Body?: { orderId?: string } }>('/pos/special-orders/:id/pickup', ({ params, body, staff }) => {
    const order = find(params.id);
    if (order.status !== 'ARRIVED') throw new Refusal(409, 'invalid_status_transition');
    const orderId = body?.orderId ?? order.orderId;
    const sale = shop.orders.find(({ id }) => id === orderId);
    if (!orderId || !sale || !isPaidFor(sale)) throw new Refusal(409, 'not_paid_yet');
    Object.assign(order, { orderId, status: 'PICKED_UP' });
    releaseStock(order, staff.name, true);
    return note(order, 'PICKED_UP', staff.name);
  });

  app.put<ById & { Body?: { orderId?: string; depositCents?: number } }>(
    '/pos/special-orders/:id/deposit',
    ({ params, body = {}, staff }) => {
      const order = find(params.id);
      const { orderId = '', depositCents: cents = 0 } = body;
      if (!isPaidFor(findOrder(shop, orderId))) throw new Refusal(409, 'not_paid_yet');
      if (!Number.isInteger(cents) || cents <= 0) throw new Refusal(400, 'invalid_request');
      order.deposits.push({ orderId, cents });
      return note(order, 'DEPOSIT', staff.name);
    },
  );
}
