/*
 * Gives a shop its appointments of the day, shows them to registers and to the owner in two
 * shapes, and ties them to the sales that pay them. The routes read the shop's own list and change
 * its entries in place, so both sides see a change at once. A sale reaches an appointment in two
 * ways: a booking hands over ids, which are judged one by one, or a register names the order in a
 * request. Both ways end in the same step, which notes the order and completes the appointment.
 */
import type { FastifyInstance } from 'fastify';
import { Temporal } from 'temporal-polyfill';
import { Refusal } from '../requests/refusal.ts';
import type { Order } from '../sales/orderRecord.ts';
import type { Shop } from '../shop.ts';

export interface Appointment {
  id: string;
  appointmentNumber: string;
  status: 'PENDING' | 'CONFIRMED' | 'COMPLETED' | 'CANCELLED' | 'REJECTED' | 'NO_SHOW';
  /** Epoch milliseconds. */
  at: number;
  /**
   * With the start, this gives registers the end: 45 minutes from 09:30 end at 10:15.
   */
  durationMinutes: number;
  customerName: string;
  customerPhone: string;
  service: string;
  staff: string;
  totalCents: number;
  /** Absent where the shop does not say what was paid online. */
  onlineAmountCents?: number;
  /** "pos": paid in the shop. */
  paymentMethod?: string;
  /**
   * The sale that the appointment is linked to. Once set, another order is refused, while the same
   * order may come again.
   */
  orderId?: string;
}

/**
 * Days and clock times are read in this zone, whatever zone the server runs in. Otherwise an
 * appointment near midnight could land on the wrong day.
 */
const inWinterthur = (at: number) => Temporal.Instant.fromEpochMilliseconds(at).toZonedDateTimeISO('Europe/Zurich');
/**
 * Sets the clock within the zone and then goes back to milliseconds, so 9 and 30 mean 09:30 on the
 * wall in summer and in winter.
 */
const todayAt = (now: number, hour: number, minute: number): number =>
  inWinterthur(now).with({ hour, minute, second: 0, millisecond: 0 }).epochMilliseconds;

/**
 * The last element overrides whatever the list would otherwise fill in.
 */
type Booked = [customer: string, service: string, totalCents: number, more?: Partial<Appointment>];

/** One for each way in which an appointment can stand with its money. */
const booked: Booked[] = [
  ['Regula Aeschlimann', 'Damenschnitt', 8500, { status: 'COMPLETED', paymentMethod: 'pos', orderId: 'earlier' }],
  ['Schwarzenberger-Zurbriggen', 'Balayage mit Schnitt und Pflege', 24000, { onlineAmountCents: 8000 }],
  ['Peter Graf', 'Herrenschnitt', 4800, { paymentMethod: 'pos' }],
  ['Milena Kovač', 'Augenbrauen', 3500, { status: 'PENDING', onlineAmountCents: 3500 }],
  ['Urs Lüthi', 'Schnitt und Bart', 7200],
  ['Sabine Hofstetter', 'Dauerwelle', 15000, { onlineAmountCents: 15000 }],
  ['Nina Baumann', 'Beratung', 0, { paymentMethod: 'pos' }],
  ['Marco Rossi', 'Rasur', 3900, { status: 'CANCELLED' }],
];

/**
 * Spreads "more" last, so that its status wins over CONFIRMED. The index moves the hour, number
 * and phone: the first entry is T-1018 at 09:30, the eighth T-1025 at 16:30.
 */
export const firstAppointments = (now: number): Appointment[] =>
  booked.map(([customerName, service, totalCents, more], index) => ({
    id: `appointment-${index + 1}`,
    appointmentNumber: `T-${1018 + index}`,
    status: 'CONFIRMED',
    at: todayAt(now, 9 + index, 30),
    durationMinutes: 45,
    customerName,
    customerPhone: `+41 79 555 10 ${20 + index}`,
    service,
    staff: index % 2 ? 'Tenzin Dolma' : 'Lea Zgraggen',
    totalCents,
    ...more,
  }));

/**
 * The plain time reads like "09:30:00", and five characters leave "09:30".
 */
const timeOf = (at: number): string => inWinterthur(at).toPlainTime().toString().slice(0, 5);
const dayOf = (at: number): string => inWinterthur(at).toPlainDate().toString();

/** As registers see it. */
function recordOf({ at, durationMinutes, service, staff, ...appointment }: Appointment) {
  // The rest to pay is told where the online part is known, even if it is zero: 24000 less 8000
  // gives 16000, and 15000 less 15000 gives 0. Where it is undefined, the field is left out.
  const { onlineAmountCents, totalCents } = appointment;
  return {
    ...appointment,
    ...(onlineAmountCents !== undefined && { payOnSiteCents: totalCents - onlineAmountCents }),
    service: { name: service },
    staffMember: { name: staff },
    startTime: timeOf(at),
    endTime: timeOf(at + durationMinutes * 60_000),
  };
}

/** As the owner sees it. */
const ownersRecordOf = ({ at, service, staff, totalCents, ...appointment }: Appointment) => ({
  ...appointment,
  serviceName: service,
  staffName: staff,
  priceCents: totalCents,
  date: dayOf(at),
  time: timeOf(at),
});

/** Why an appointment cannot be linked to a sale; undefined when it can. */
function whyNot(shop: Shop, appointment: Appointment | undefined, order: Order): string | undefined {
  // The first reason that applies is the answer, so the order of these checks counts. A shop that
  // does not link says so even for an unknown id.
  if (!shop.linksAppointments) return 'timeout';
  if (!appointment) return 'not_found';
  const { status, orderId, onlineAmountCents, appointmentNumber } = appointment;
  // The order that is already linked passes, so that a repeated booking gets the same answer.
  if (orderId && orderId !== order.id) return 'already_linked';
  // A pending appointment with nothing to pay online passes here; one with 3500 online does not.
  if (status === 'PENDING' && onlineAmountCents) return 'online_payment_open';
  if (['CANCELLED', 'REJECTED', 'NO_SHOW'].includes(status)) return 'status_not_linkable';
  // The sale must have a line whose product name contains the number, such as "T-1019".
  return order.items.some(({ productName }) => productName.includes(appointmentNumber)) ? undefined : 'line_missing';
}

/**
 * Checks nothing and changes the shop's own entry. Callers must have ruled out a link to another
 * order.
 */
function link(appointment: Appointment, order: Order): void {
  Object.assign(appointment, { orderId: order.id, status: 'COMPLETED' });
}

/** What a booking answers of the appointments that it pays. */
export function linkAppointments(shop: Shop, order: Order, ids: string[] = []): object {
  if (!ids.length) return {};
  // The position in the list decides: the first five ids are judged, and from the sixth on the
  // answer is "too_many" without a link. One refusal does not stop the others.
  const appointmentLinks = ids.map((appointmentId, index) => {
    const appointment = shop.appointments.find(({ id }) => id === appointmentId);
    const reason = index < 5 ? whyNot(shop, appointment, order) : 'too_many';
    if (appointment && !reason) link(appointment, order);
    return { appointmentId, linked: !reason, ...(reason && { reason }) };
  });
  return { appointmentLinks };
}

type ById = { Params: { id: string } };

export function serveAppointments(app: FastifyInstance, shop: Shop): void {
  // A function, so that the mode is read at each request and not once at the start.
  const takesNone = () => shop.features.businessMode !== 'service';
  const find = (wanted: string): Appointment => {
    const found = shop.appointments.find(({ id }) => id === wanted);
    if (!found) throw new Refusal(404, 'appointment_not_found');
    return found;
  };

  app.get<{ Querystring: { date?: string } }>('/pos/appointments', ({ query }) => {
    if (takesNone()) throw new Refusal(404, 'not_available');
    return { appointments: shop.appointments.filter(({ at }) => dayOf(at) === query.date).map(recordOf) };
  });
  app.put<ById & { Body?: { orderId?: string } }>('/pos/appointments/:id/link-order', ({ params, body }) => {
    const appointment = find(params.id);
    // Without a body this looks for an undefined id and ends in "order_not_found".
    const order = shop.orders.find(({ id }) => id === body?.orderId);
    if (!order) throw new Refusal(404, 'order_not_found');
    if (appointment.orderId && appointment.orderId !== order.id) throw new Refusal(409, 'already_linked');
    link(appointment, order);
    return { success: true };
  });

  app.get<{ Querystring: { date?: string; startDate?: string; endDate?: string } }>(
    '/owner/appointments',
    ({ query }) => {
      if (takesNone()) throw new Refusal(403, 'not_available');
      // A single date wins over a range. Days are compared as text, which works because they are
      // written year first; a missing end becomes "9999", which sorts after the days of earlier
      // years.
      const [first = '', last = '9999'] = query.date ? [query.date, query.date] : [query.startDate, query.endDate];
      return {
        appointments: shop.appointments.map(ownersRecordOf).filter(({ date }) => date >= first && date <= last),
      };
    },
  );
  app.put<ById & { Body?: { status?: Appointment['status'] } }>(
    '/owner/appointments/:id/status',
    ({ params, body }) => {
      const appointment = find(params.id);
      if (!body?.status) throw new Refusal(400, 'invalid_request');
      // The other four statuses are final here: nothing leads out of them through this route.
      if (!['PENDING', 'CONFIRMED'].includes(appointment.status)) throw new Refusal(409, 'invalid_status_transition');
      appointment.status = body.status;
      return { success: true };
    },
  );
}
