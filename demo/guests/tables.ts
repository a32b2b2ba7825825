import type { FastifyInstance, FastifyRequest } from 'fastify';
import { callerOf } from '../requests/caller.ts';
import { orderFor } from '../sales/orders.ts';
import { lockNotice } from '../sales/sales.ts';
import { openTicketAt, refuseForeignTable } from '../sales/tickets.ts';
import type { Shop } from '../shop.ts';
import { isUpcoming, partyAt, reservationRecord } from './reservations.ts';

export interface Table {
  number: string;
  seats: number;
  floor: string;
  room: string;
  shape: 'square' | 'circle' | 'rectangle' | 'bar';
  posX: number;
  posY: number;
  /** Guests sit there, though nothing is ordered yet. */
  openedAt?: string;
}

const table = (
  number: string,
  seats: number,
  posX: number,
  posY: number,
  shape: Table['shape'],
  room = 'Gaststube',
) => ({
  number,
  seats,
  floor: 'EG',
  room,
  shape,
  posX,
  posY,
});

export const tables: Table[] = [
  table('1', 2, 4, 8, 'circle'),
  table('2', 2, 4, 40, 'circle'),
  table('3', 4, 28, 8, 'square'),
  table('4', 4, 28, 40, 'square'),
  table('5', 4, 52, 8, 'square'),
  table('6', 6, 52, 40, 'rectangle'),
  table('7', 8, 76, 8, 'rectangle'),
  table('8', 5, 76, 40, 'bar'),
  table('11', 4, 4, 78, 'circle', 'Terrasse'),
  table('12', 4, 28, 78, 'circle', 'Terrasse'),
  table('13', 4, 52, 78, 'circle', 'Terrasse'),
  table('14', 4, 76, 78, 'circle', 'Terrasse'),
];

const SOON_MS = 2 * 3_600_000;

export function serveTables(app: FastifyInstance, shop: Shop): void {
  app.get('/pos/tables', ({ staff }: FastifyRequest) =>
    shop.tables.map((table) => {
      const ticket = openTicketAt(shop, table.number);
      // Guests who were seated and have ordered nothing yet hold their table as a reservation.
      const booked =
        partyAt(shop, table.number) ??
        shop.reservations.find((each) => each.tableNumber === table.number && isUpcoming(shop, each));
      const within2h = booked !== undefined && booked.at - shop.now() < SOON_MS;
      const reservation = booked && reservationRecord(booked);
      const served = ticket && orderFor(shop, staff, ticket);
      return {
        ...table,
        status: ticket || table.openedAt ? 'occupied' : within2h ? 'reserved' : 'free',
        openedAt: ticket?.createdAt ?? table.openedAt,
        canServe: true,
        ...(served && {
          orderId: served.id,
          orderTotal: served.totalCents,
          itemCount: served.items.length,
          ticketStatus: served.ticketStatus,
          customerName: served.customerName,
          canServe: served.canServe,
          servedById: served.servedById,
          servedByName: served.servedByName,
          servedByMe: served.servedByMe,
        }),
        ...(reservation && {
          hasUpcomingReservation: true,
          reservationWithin2h: within2h,
          reservationTime: reservation.time,
          reservationGuests: reservation.guestCount,
          reservationCustomer: reservation.customerName,
          reservation,
        }),
      };
    }),
  );

  type ByTable = { Params: { number: string } };
  const find = (number: string) => shop.tables.find((each) => each.number === number);
  app.post<ByTable>('/pos/tables/:number/open', (request) => {
    const { number } = request.params;
    lockNotice(shop, callerOf(request));
    refuseForeignTable(shop, request.staff, openTicketAt(shop, number));
    const found = find(number);
    if (found) found.openedAt ??= new Date(shop.now()).toISOString();
    return { success: found !== undefined };
  });
  app.post<ByTable>('/pos/tables/:number/close', ({ params }) => {
    delete find(params.number)?.openedAt;
    return { success: true };
  });
  app.put<ByTable & { Body: { status?: string } }>('/pos/tables/:number/status', ({ params, body }) => {
    const found = find(params.number);
    if (found) found.openedAt = body?.status === 'occupied' ? new Date(shop.now()).toISOString() : undefined;
    return { success: found !== undefined };
  });
}
