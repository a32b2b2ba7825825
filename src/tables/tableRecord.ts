import { type FieldKinds, fieldsOf, isRecord, listIn, textOf, withIds, withKinds } from '../platform/outsideData.ts';
import type { ServedRecord } from '../session/serveRules.ts';
import { type Reservation, wholeReservation } from './reservations/reservation.ts';

/** A table of the location with its open ticket, as the service lists it. */
export interface TableRecord extends ServedRecord {
  /** Its number or name, by which it is known everywhere. */
  number: string;
  status?: 'free' | 'occupied' | 'reserved' | (string & {});
  openedAt?: string | null;
  /** The open order or ticket. */
  orderId?: string | null;
  orderTotal?: number | null;
  itemCount?: number | null;
  /** "SAVED" for a parked ticket. */
  ticketStatus?: string | null;
  customerName?: string | null;

  floor?: string | null;
  room?: string | null;
  seats?: number | null;
  /** On the room plan: percent of the way that the table has on the board. */
  posX?: number | null;
  posY?: number | null;
  width?: number | null;
  height?: number | null;
  /** "circle", "rectangle" or "bar"; a square else. */
  shape?: string | null;
  /** Degrees, clockwise. */
  rotation?: number | null;

  /** The guests have paid, and still sit there. */
  heldUntil?: string | null;
  /** For new guests. */
  blocked?: boolean | null;
  /** As it is shown. */
  blockedUntil?: string | null;

  hasUpcomingReservation?: boolean | null;
  /** As it is shown: "18:30". */
  reservationTime?: string | null;
  reservationGuests?: number | null;
  reservationCustomer?: string | null;
  /** The reservation begins within two hours. */
  reservationWithin2h?: boolean | null;
  reservation?: Reservation | null;
}

/** Its party is expected soon, or sits there and has no ticket yet: staff say whether it has come. */
export const isReserved = ({ orderId, status, reservation }: TableRecord): boolean =>
  !orderId && status !== 'free' && !!reservation?.id;

/** What stands on the room plan beside the tables. */
export interface TablePlanElement {
  id: string;
  /** A "wall"; a plant else. */
  kind?: string | null;
  posX?: number | null;
  posY?: number | null;
  width?: number | null;
  height?: number | null;
  rotation?: number | null;
}

const TABLE: FieldKinds<TableRecord> = {
  number: 'string',
  status: 'string',
  openedAt: 'string',
  orderId: 'string',
  orderTotal: 'number',
  itemCount: 'number',
  ticketStatus: 'string',
  customerName: 'string',
  tableNumber: 'string',
  servedById: 'string',
  servedByName: 'string',
  floor: 'string',
  room: 'string',
  seats: 'number',
  posX: 'number',
  posY: 'number',
  width: 'number',
  height: 'number',
  shape: 'string',
  rotation: 'number',
  heldUntil: 'string',
  blockedUntil: 'string',
  reservationTime: 'string',
  reservationGuests: 'number',
  reservationCustomer: 'string',
};

/** Tickets and reservations name their table by a text. */
const readTable = ({ reservation, ...sent }: TableRecord): TableRecord => ({
  ...withKinds(sent, TABLE),
  number: textOf(sent.number),
  ...(isRecord(reservation) && { reservation: wholeReservation(reservation) }),
});

/** The tables in the service's answer, whichever of its two forms it has. */
export const readTables = (answer: unknown): TableRecord[] =>
  (listIn(answer, 'tables') ?? [])
    .filter((table): table is TableRecord => isRecord(table) && !!textOf(table.number))
    .map(readTable);

/** The plan's walls and plants; undefined when the answer does not speak of them. */
export const readPlanElements = (answer: unknown): TablePlanElement[] | undefined => {
  const elements = fieldsOf(answer).elements;
  return Array.isArray(elements) ? withIds(elements) : undefined;
};
