import type { ServedRecord } from '../session/serveRules.ts';

/** A table of the location with its open ticket, as the service lists it. */
export interface TableRecord extends ServedRecord {
  number: string;
  status?: 'free' | 'occupied' | 'reserved' | (string & {});
  /** The reservation begins within two hours. */
  reservationWithin2h?: boolean | null;
  /** As it is shown: "18:30". */
  reservationTime?: string | null;
  openedAt?: string | null;
  /** The open order or ticket. */
  orderId?: string | null;
  orderTotal?: number | null;
  itemCount?: number | null;
  /** "SAVED" for a parked ticket. */
  ticketStatus?: string | null;
}
