import type { FastifyInstance } from 'fastify';
import { wholeNumber } from '../goods/prices.ts';
import { html } from '../html.ts';
import { type Caller, callerOf } from '../requests/caller.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Order } from '../sales/orderRecord.ts';
import { emptyOrder, nextNumber } from '../sales/orders.ts';
import { lockNotice } from '../sales/sales.ts';
import { isOpenTicket, openTicketAt, refuseForeignTable } from '../sales/tickets.ts';
import type { Shop } from '../shop.ts';
import type { StaffMember } from '../staff/staff.ts';
import { isUpcoming, partyAt, type Reservation, reservationRecord } from './reservations.ts';

type Status = Reservation['status'];

/** What staff may make of a reservation. Seating needs a table and has a way of its own. */
const nextSteps: Record<Status, Status[]> = {
  PENDING: ['CONFIRMED', 'CANCELLED'],
  WAITLIST: ['CANCELLED'],
  CONFIRMED: ['NO_SHOW', 'CANCELLED'],
  SEATED: ['COMPLETED'],
  NO_SHOW: [],
  CANCELLED: [],
  COMPLETED: [],
};

const find = (shop: Shop, wanted: string): Reservation => {
  const found = shop.reservations.find(({ id }) => id === wanted);
  if (!found) throw new Refusal(404, 'not_found');
  return found;
};

/** Whoever changes a reservation has seen it. */
function change(shop: Shop, reservation: Reservation, changes: Partial<Reservation>): Reservation {
  Object.assign(reservation, { posSeenAt: new Date(shop.now()).toISOString() }, changes);
  shop.events.emit('reservation:updated', reservationRecord(reservation));
  return reservation;
}

const isFree = (shop: Shop, { number, openedAt }: Shop['tables'][number]): boolean =>
  !openedAt && !openTicketAt(shop, number) && !partyAt(shop, number);

function refuseTakenTable(shop: Shop, staff: StaffMember, tableNumber: string): void {
  refuseForeignTable(shop, staff, openTicketAt(shop, tableNumber));
  const table = shop.tables.find(({ number }) => number === tableNumber);
  if (!table || !isFree(shop, table)) throw new Refusal(409, 'table_taken');
}

function seat(shop: Shop, staff: StaffMember, reservation: Reservation, chosen?: string): Reservation {
  if (!['CONFIRMED', 'WAITLIST'].includes(reservation.status)) throw new Refusal(409, 'invalid_status_transition');
  const tableNumber = chosen ?? reservation.tableNumber;
  if (tableNumber) refuseTakenTable(shop, staff, tableNumber);
  return change(shop, reservation, { status: 'SEATED', tableNumber });
}

interface WalkIn {
  guestCount?: number;
  customerName?: string;
  customerPhone?: string;
  tableNumber?: string;
}

/** Seats the guests at the smallest free table that nobody has booked; without one they wait. */
function walkIn(shop: Shop, staff: StaffMember, body: WalkIn = {}): Reservation {
  if (!body.guestCount) throw new Refusal(400, 'missing_required_fields');
  const guestCount = wholeNumber(body.guestCount, 'guestCount');
  const { customerName = '', customerPhone = '' } = body;
  const isBlocked = shop.reservations.some(
    ({ guest, ...each }) => guest?.isBlocked && each.customerPhone === customerPhone,
  );
  if (isBlocked) throw new Refusal(403, 'guest_blocked');
  if (body.tableNumber) refuseTakenTable(shop, staff, body.tableNumber);
  const isBooked = (number: string) =>
    shop.reservations.some((each) => each.tableNumber === number && isUpcoming(shop, each));
  const [table] = shop.tables
    .filter((each) => each.seats >= guestCount && isFree(shop, each) && !isBooked(each.number))
    .sort((one, other) => one.seats - other.seats);
  const tableNumber = body.tableNumber ?? table?.number;
  const reservation: Reservation = {
    id: shop.id(),
    status: tableNumber ? 'SEATED' : 'WAITLIST',
    customerName,
    customerPhone,
    at: shop.now(),
    guestCount,
    tableNumber,
    createdAt: new Date(shop.now()).toISOString(),
    depositCents: 0,
    depositAppliedCents: 0,
  };
  shop.reservations.push(reservation);
  return change(shop, reservation, {});
}

/** The party's open ticket, or an empty one of its own. Guests who are not seated yet sit down first. */
function openOrder(shop: Shop, caller: Caller, reservation: Reservation, tableNumber?: string): Order {
  const open = shop.orders.find((order) => order.id === reservation.orderId && isOpenTicket(order));
  if (open) return open;
  lockNotice(shop, caller);
  if (reservation.status !== 'SEATED') seat(shop, caller.staff, reservation, tableNumber);
  const ticket: Order = {
    ...emptyOrder(shop, 'POS'),
    orderNumber: nextNumber(shop, 'POS'),
    ticketNumber: nextNumber(shop, 'T'),
    ticketStatus: 'SAVED',
    ticketSavedAt: new Date(shop.now()).toISOString(),
    fulfillmentType: 'DINE_IN',
    tableNumber: reservation.tableNumber ?? null,
    customerName: reservation.customerName || null,
    customerPhone: reservation.customerPhone || null,
    reservationId: reservation.id,
    servedById: caller.staff.id,
    staffName: caller.staff.name,
  };
  shop.orders.push(ticket);
  change(shop, reservation, { orderId: ticket.id });
  shop.events.emit('order:new', { order: ticket });
  return ticket;
}

/** What is left of a paid deposit, and what books it. */
function depositOf(shop: Shop, { depositPaidAt, depositCents, depositAppliedCents }: Reservation) {
  const type = shop.paymentTypes.find(({ code }) => code === 'ONLINE_DEPOSIT');
  const availableCents = depositPaidAt ? depositCents - depositAppliedCents : 0;
  return type && { availableCents, paymentTypeId: type.id, paymentTypeName: type.name };
}

type ById = { Params: { id: string } };
type AtTable = ById & { Body?: { tableNumber?: string } };

/** The owner's app and the registers have the same reservations, each under a path of its own. */
function serveBoth(app: FastifyInstance, shop: Shop, path: string): void {
  app.get<{ Querystring: { date?: string; startDate?: string; endDate?: string } }>(path, ({ query }) => {
    const first = query.date ?? query.startDate ?? '';
    const last = query.date ?? query.endDate ?? '9999';
    return shop.reservations
      .toSorted((one, other) => one.at - other.at)
      .map(reservationRecord)
      .filter(({ date }) => date >= first && date <= last);
  });
  app.get(`${path}/waitlist`, () =>
    shop.reservations
      .filter(({ status }) => status === 'WAITLIST')
      .map((each) => ({ ...reservationRecord(each), waitMinutes: (shop.now() - Date.parse(each.createdAt)) / 60_000 })),
  );
  app.post<{ Body?: WalkIn }>(`${path}/walk-in`, ({ staff, body }) => ({
    reservation: reservationRecord(walkIn(shop, staff, body)),
  }));
  app.post<AtTable>(`${path}/:id/seat`, ({ params, staff, body }) => ({
    reservation: reservationRecord(seat(shop, staff, find(shop, params.id), body?.tableNumber)),
  }));
  app.put<ById & { Body?: { status?: Status } }>(`${path}/:id/status`, ({ params, body }) => {
    const reservation = find(shop, params.id);
    const status = body?.status;
    if (!status || !nextSteps[reservation.status].includes(status))
      throw new Refusal(409, 'invalid_status_transition', { status: reservation.status });
    return reservationRecord(change(shop, reservation, { status }));
  });
  app.post<ById>(`${path}/:id/notify-table-ready`, ({ params }) => {
    const { status, customerPhone } = find(shop, params.id);
    if (status !== 'WAITLIST') throw new Refusal(409, 'invalid_status_transition', { status });
    if (!customerPhone) throw new Refusal(400, 'missing_required_fields');
    shop.guestMessages.push({ to: customerPhone, text: 'Ihr Tisch ist frei.' });
    return { success: true };
  });
}

export function serveReservations(app: FastifyInstance, shop: Shop): void {
  serveBoth(app, shop, '/pos/reservations');
  serveBoth(app, shop, '/owner/reservations');

  app.post<AtTable>('/pos/reservations/:id/open-order', (request) => {
    const reservation = find(shop, request.params.id);
    const { id: orderId } = openOrder(shop, callerOf(request), reservation, request.body?.tableNumber);
    return { orderId, reservation: reservationRecord(reservation), deposit: depositOf(shop, reservation) };
  });
  app.put<ById & { Body?: { date?: string; time?: string; note?: string } }>(
    '/owner/reservations/:id/counter-proposal',
    ({ params, body }) => {
      const reservation = find(shop, params.id);
      const { date = '', time = '', note = '' } = body ?? {};
      if (!/^\d{4}-\d\d-\d\d$/.test(date) || !/^\d\d:\d\d$/.test(time)) throw new Refusal(400, 'invalid_date');
      if (reservation.status !== 'PENDING') throw new Refusal(409, 'invalid_status_transition');
      shop.guestMessages.push({ to: reservation.customerPhone, text: `Geht auch ${date}, ${time}? ${note}` });
      return reservationRecord(change(shop, reservation, { counterProposal: { date, time, note } }));
    },
  );

  app.get('/pos/reservations/new', () => ({
    // A request stays until somebody has answered it.
    reservations: shop.reservations
      .filter(({ status, posSeenAt, counterProposal }) =>
        status === 'PENDING' ? !counterProposal : status === 'CONFIRMED' && !posSeenAt,
      )
      .map(reservationRecord),
  }));
  const see = (ids: string[]) => {
    const found = shop.reservations.filter(({ id }) => ids.includes(id));
    for (const reservation of found) reservation.posSeenAt ??= new Date(shop.now()).toISOString();
    if (found.length) shop.events.emit('reservation:updated', {});
    return { count: found.length };
  };
  app.post<ById>('/pos/reservations/:id/seen', ({ params }) => {
    if (!see([params.id]).count) throw new Refusal(404, 'not_found');
    return { success: true };
  });
  app.post<{ Body?: { ids?: string[] } }>('/pos/reservations/seen-all', ({ body }) => see(body?.ids ?? []));

  shop.panels.push({
    title: 'Nachrichten an Gäste',
    content: () =>
      html`<table>${shop.guestMessages.slice(-6).map(({ to, text }) => html`<tr><td>${to}</td><td>${text}</td></tr>`)}</table>`,
  });
}
