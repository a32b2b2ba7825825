import { Temporal } from 'temporal-polyfill';
import type { Order } from '../sales/orderRecord.ts';
import type { Shop } from '../shop.ts';

export interface Reservation {
  id: string;
  status: 'PENDING' | 'WAITLIST' | 'CONFIRMED' | 'SEATED' | 'NO_SHOW' | 'CANCELLED' | 'COMPLETED';
  customerName: string;
  customerPhone: string;
  /** Epoch milliseconds. */
  at: number;
  durationMinutes?: number;
  guestCount: number;
  tableNumber?: string;
  notes?: string;
  createdAt: string;
  posSeenAt?: string;
  isGroupRequest?: boolean;
  groupMenuName?: string;
  groupMenuPricePerPersonCents?: number;
  depositRequestedCents?: number;
  depositCents: number;
  depositAppliedCents: number;
  depositPaidAt?: string;
  /** What the shop knows of the guest. */
  guest?: {
    isVip?: boolean;
    isBlocked?: boolean;
    visits?: number;
    noShows?: number;
    allergies?: string;
    notes?: string;
  };
  /** The ticket that was opened for the party. */
  orderId?: string;
  /** Another time, which the guest was offered. */
  counterProposal?: { date: string; time: string; note: string };
}

const inWinterthur = (at: number) => Temporal.Instant.fromEpochMilliseconds(at).toZonedDateTimeISO('Europe/Zurich');

/** The next time that the shop's clock shows this hour. */
export function nextTimeAt(now: number, hour: number, minute = 0): number {
  const today = inWinterthur(now).with({ hour, minute, second: 0, millisecond: 0 });
  return (today.epochMilliseconds > now ? today : today.add({ days: 1 })).epochMilliseconds;
}

export const isUpcoming = (shop: Shop, { status, at }: Reservation): boolean =>
  status === 'CONFIRMED' && at > shop.now() && at - shop.now() < 12 * 3_600_000;

/** The party that sits at a table. */
export const partyAt = (shop: Shop, tableNumber: string): Reservation | undefined =>
  shop.reservations.find((each) => each.status === 'SEATED' && each.tableNumber === tableNumber);

/** Whoever has paid goes home. */
export function endVisit(shop: Shop, ticket: Order): void {
  const party = shop.reservations.find(({ orderId }) => orderId === ticket.id);
  if (party?.status === 'SEATED') party.status = 'COMPLETED';
}

export function reservationRecord({ at, ...reservation }: Reservation) {
  const when = inWinterthur(at);
  const date = when.toPlainDate().toString();
  return { durationMinutes: 90, ...reservation, date, dateKey: date, time: when.toPlainTime().toString().slice(0, 5) };
}

export const firstReservations = (now: number): Reservation[] => {
  const made = new Date(now - 86_400_000).toISOString();
  const booked = {
    createdAt: made,
    posSeenAt: made,
    status: 'CONFIRMED',
    depositCents: 0,
    depositAppliedCents: 0,
  } as const;
  return [
    {
      ...booked,
      id: 'res-huber',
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
      ...booked,
      id: 'res-meier',
      customerName: 'Ruth Meier',
      customerPhone: '+41 79 555 44 31',
      at: nextTimeAt(now, 9, 30),
      guestCount: 2,
      tableNumber: '1',
      guest: { noShows: 2 },
    },
    {
      ...booked,
      id: 'res-schwarzenberger',
      customerName: 'Schwarzenberger-Zurbriggen',
      customerPhone: '+41 79 555 66 08',
      at: nextTimeAt(now, 19),
      durationMinutes: 120,
      guestCount: 4,
      tableNumber: '8',
      guest: { isVip: true, visits: 3, allergies: 'Haselnüsse, Sellerie', notes: 'Sitzt gern am Fenster' },
    },
    {
      ...booked,
      id: 'res-turnverein',
      customerName: 'Turnverein Oberwil',
      customerPhone: '+41 52 555 77 20',
      at: nextTimeAt(now, 19, 30),
      durationMinutes: 180,
      guestCount: 9,
      notes: 'Kommen mit dem Bus, evtl. 15 Min später',
      isGroupRequest: true,
      groupMenuName: 'Metzgete',
      groupMenuPricePerPersonCents: 6800,
      depositRequestedCents: 20000,
    },
    {
      ...booked,
      id: 'res-hofstetter',
      status: 'WAITLIST',
      customerName: 'Hofstetter',
      customerPhone: '+41 79 555 44 90',
      at: now - 17 * 60_000,
      createdAt: new Date(now - 17 * 60_000).toISOString(),
      guestCount: 4,
      notes: 'Möchte auf die Terrasse',
    },
  ];
};
