import type { FastifyInstance } from 'fastify';
import { Temporal } from 'temporal-polyfill';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';

export interface Reservation {
  id: string;
  status: 'PENDING' | 'WAITLIST' | 'CONFIRMED' | 'SEATED' | 'NO_SHOW' | 'CANCELLED' | 'COMPLETED';
  customerName: string;
  customerPhone: string;
  /** Epoch milliseconds. */
  at: number;
  guestCount: number;
  tableNumber?: string;
  notes?: string;
  createdAt: string;
  posSeenAt?: string;
  depositCents: number;
  depositAppliedCents: number;
  depositPaidAt?: string;
}

const inWinterthur = (at: number) => Temporal.Instant.fromEpochMilliseconds(at).toZonedDateTimeISO('Europe/Zurich');

/** The next time that the shop's clock shows this hour. */
export function nextTimeAt(now: number, hour: number, minute = 0): number {
  const today = inWinterthur(now).with({ hour, minute, second: 0, millisecond: 0 });
  return (today.epochMilliseconds > now ? today : today.add({ days: 1 })).epochMilliseconds;
}

export const isUpcoming = (shop: Shop, { status, at }: Reservation): boolean =>
  status === 'CONFIRMED' && at > shop.now() && at - shop.now() < 12 * 3_600_000;

export function reservationRecord({ at, ...reservation }: Reservation) {
  const when = inWinterthur(at);
  const date = when.toPlainDate().toString();
  return { ...reservation, date, dateKey: date, time: when.toPlainTime().toString().slice(0, 5), durationMinutes: 90 };
}

export const firstReservations = (now: number): Reservation[] => {
  const made = new Date(now - 86_400_000).toISOString();
  const seen = { createdAt: made, posSeenAt: made, depositAppliedCents: 0 };
  return [
    {
      ...seen,
      id: 'res-huber',
      status: 'CONFIRMED',
      customerName: 'Familie Huber',
      customerPhone: '+41 79 555 12 08',
      at: nextTimeAt(now, 18, 30),
      guestCount: 6,
      tableNumber: '7',
      notes: 'Geburtstag, bringt Kerzen mit',
      depositCents: 5000,
      depositPaidAt: made,
    },
    {
      ...seen,
      id: 'res-meier',
      status: 'CONFIRMED',
      customerName: 'Ruth Meier',
      customerPhone: '+41 79 555 44 31',
      at: nextTimeAt(now, 9, 30),
      guestCount: 2,
      tableNumber: '1',
      depositCents: 0,
    },
  ];
};

export function serveReservations(app: FastifyInstance, shop: Shop): void {
  app.get<{ Querystring: { date?: string; startDate?: string; endDate?: string } }>(
    '/pos/reservations',
    ({ query }) => {
      const first = query.date ?? query.startDate ?? '';
      const last = query.date ?? query.endDate ?? '9999';
      return shop.reservations.map(reservationRecord).filter(({ date }) => date >= first && date <= last);
    },
  );
  app.get('/pos/reservations/new', () => ({
    reservations: shop.reservations.filter(({ posSeenAt }) => !posSeenAt).map(reservationRecord),
  }));
  const see = (ids: string[]) => {
    const found = shop.reservations.filter(({ id }) => ids.includes(id));
    for (const reservation of found) reservation.posSeenAt ??= new Date(shop.now()).toISOString();
    return { count: found.length };
  };
  app.post<{ Params: { id: string } }>('/pos/reservations/:id/seen', ({ params }) => {
    const { count } = see([params.id]);
    if (!count) throw new Refusal(404, 'not_found');
    return { success: true };
  });
  app.post<{ Body: { ids?: string[] } }>('/pos/reservations/seen-all', ({ body }) => see(body?.ids ?? []));
}
