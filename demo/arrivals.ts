// What reaches the shop from outside: guests order, book, write and call.

import { lineOf, priceLine, totalOrder } from './goods/prices.ts';
import type { Appointment } from './guests/appointments.ts';
import { logCall } from './guests/calls.ts';
import { addMessage } from './guests/chats.ts';
import { guests } from './guests/people.ts';
import { nextTimeAt, type Reservation, reservationRecord } from './guests/reservations.ts';
import type { Order } from './sales/orderRecord.ts';
import { chargeOnlineCard, emptyOrder, nextNumber } from './sales/orders.ts';
import type { Shop } from './shop.ts';

const baskets: Record<string, number>[] = [
  { cappuccino: 2, buttergipfel: 3 },
  { 'pizza-margherita': 1, mineralwasser: 1 },
  { schinkensandwich: 2, orangensaft: 1, rueeblitorte: 1 },
];

const oneOf = <T>(shop: Shop, list: readonly T[]): T => list[Math.floor(shop.random() * list.length)] as T;

/**
 * An order of the online shop, or of a table's code or the kiosk. It is paid by card unless told otherwise: the online
 * shop holds the card until somebody accepts the order; for the others nobody has to.
 */
export function orderArrives(
  shop: Shop,
  more: Partial<Order> = {},
  goods: Record<string, number> = oneOf(shop, baskets),
): Order {
  const [customerName, customerPhone] = oneOf(shop, guests);
  const order = emptyOrder(shop, more.source ?? 'WEB');
  const rules = { fulfillmentType: more.fulfillmentType ?? 'PICKUP' };
  const items = Object.entries(goods).map(([id, quantity]) => priceLine(shop, lineOf(shop, id, quantity), rules));
  const paidByCard = (more.paymentMethod ?? 'card') === 'card' && !('paymentIntentId' in more && !more.paymentIntentId);
  Object.assign(order, totalOrder(shop, { items, discountCents: more.discountCents ?? 0 }), {
    orderNumber: nextNumber(shop, 'ORD'),
    status: 'SUBMITTED',
    customerName,
    customerPhone,
    paymentMethod: 'card',
    ...(paidByCard && { paymentIntentId: shop.id(), paymentState: 'AUTHORIZED' }),
    ...more,
  });
  if (paidByCard && order.source !== 'WEB') chargeOnlineCard(shop, order);
  shop.orders.push(order);
  shop.events.emit('order:new', { order });
  return order;
}

/** The shop reminds of an order that nobody has accepted yet. */
export function orderReminder(shop: Shop, order: Order): void {
  shop.events.emit('order:reminder', { order, reason: 'not_accepted' });
}

/** The kitchen has finished an order, or one of its stations the lines that are made there. */
export function kitchenReady(shop: Shop, order: Order, station?: { label: string; categoryIds: string[] }): void {
  const { staffName, tableNumber, ticketNumber, orderNumber, referenceNumber } = order;
  shop.events.emit('kitchen:ready', {
    orderId: order.id,
    batchNo: 1,
    stationLabel: station?.label ?? 'Küche',
    complete: !station,
    items: order.items.filter(({ categoryId }) => !station || station.categoryIds.includes(categoryId ?? '')),
    staffName,
    tableNumber,
    ticketNumber,
    orderNumber,
    referenceNumber,
  });
}

/** The guest takes back an order that waits. */
export function orderCancelled(shop: Shop, order: Order): void {
  const at = new Date(shop.now()).toISOString();
  const { status: previousStatus } = order;
  Object.assign(order, { status: 'CANCELLED', cancelledBy: 'customer', cancelledAt: at, updatedAt: at });
  shop.events.emit('order:cancelled', { order, cancelledBy: 'customer', previousStatus });
}

export function reservationArrives(shop: Shop, more: Partial<Reservation> = {}): Reservation {
  const [customerName, customerPhone] = oneOf(shop, guests);
  const reservation: Reservation = {
    id: shop.id(),
    status: 'PENDING',
    customerName,
    customerPhone,
    at: nextTimeAt(shop.now(), 12, 15),
    guestCount: 4,
    createdAt: new Date(shop.now()).toISOString(),
    depositCents: 0,
    depositAppliedCents: 0,
    ...more,
  };
  shop.reservations.push(reservation);
  shop.events.emit('reservation:new', reservationRecord(reservation));
  shop.events.emit('notification', { type: 'reservation', customerName: reservation.customerName });
  return reservation;
}

/** A guest pays what was asked of the party, or CHF 50 for a table that was just booked. */
export function depositArrives(shop: Shop): Reservation | undefined {
  const unpaid = shop.reservations.filter(({ status, depositPaidAt }) => status === 'CONFIRMED' && !depositPaidAt);
  const reservation = unpaid.find(({ depositRequestedCents }) => depositRequestedCents) ?? unpaid.at(-1);
  if (!reservation) return undefined;
  reservation.depositCents = reservation.depositRequestedCents ?? 5000;
  reservation.depositPaidAt = new Date(shop.now()).toISOString();
  shop.events.emit('reservation:updated', reservationRecord(reservation));
  return reservation;
}

/** A customer of the hairdresser books for later today. */
export function appointmentArrives(shop: Shop, more: Partial<Appointment> = {}): Appointment {
  const [customerName, customerPhone] = oneOf(shop, guests);
  const appointment: Appointment = {
    id: shop.id(),
    appointmentNumber: `T-${1018 + shop.appointments.length}`,
    status: 'CONFIRMED',
    at: shop.now(),
    durationMinutes: 30,
    customerName,
    customerPhone,
    service: 'Herrenschnitt',
    staff: 'Lea Zgraggen',
    totalCents: 4800,
    paymentMethod: 'pos',
    ...more,
  };
  shop.appointments.push(appointment);
  return appointment;
}

/** The last customer who was to pay in the shop pays online after all. */
export function appointmentPaidOnline({ appointments }: Shop): void {
  const open = appointments.findLast(
    ({ status, orderId, totalCents, onlineAmountCents = 0 }) =>
      status === 'CONFIRMED' && !orderId && onlineAmountCents < totalCents,
  );
  if (open) open.onlineAmountCents = open.totalCents;
}

export function messageArrives(shop: Shop, message = 'Haben Sie morgen früh noch Butterzopf?'): void {
  const [name] = oneOf(shop, guests);
  let chat = shop.chats.find(({ customer }) => customer.name === name);
  if (!chat) {
    chat = { id: shop.id(), customer: { name }, messages: [], unreadCount: 0, lastMessageAt: '' };
    shop.chats.push(chat);
  }
  if (chat.blocked) return;
  addMessage(shop, chat, 'customer', message);
  chat.unreadCount += 1;
  chat.archived = false;
  if (!chat.muted) shop.events.emit('notification', { type: 'chat_message' });
}

/** A phone that is paired with the shop tells who calls it. */
export function callArrives(shop: Shop, phone: string = oneOf(shop, guests)[1]): void {
  shop.events.emit('caller:incoming', logCall(shop, phone));
}
