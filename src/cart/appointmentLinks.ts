import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { isQueuedAnswer } from '../service/queue/queueableWrites.ts';
import type { AppointmentRef, CartLine } from './lines/cartLine.ts';

const MAX_APPOINTMENTS_PER_ORDER = 5;

const MOST_PARKED = 200;

/** The appointments that parked tickets pay, by ticket id, newest last: a ticket's stored lines do not name them. */
const parked = new Map<string, AppointmentRef[]>();

export const parkedAppointmentRefs = (ticketId: string | null | undefined): AppointmentRef[] =>
  parked.get(ticketId ?? '') ?? [];

/** Remembers what a ticket pays that was just parked, until it is parked without that. */
export function rememberParkedAppointments(saved: OrderRecord, refs: AppointmentRef[]): void {
  if (isQueuedAnswer(saved) || !saved.id) return;
  parked.delete(saved.id);
  if (refs.length) parked.set(saved.id, refs);
  for (const id of parked.keys()) {
    if (parked.size <= MOST_PARKED) break;
    parked.delete(id);
  }
}

/** The appointments that the lines of a cart pay, each once; `remembered` are those of the ticket it was loaded from. */
export function appointmentRefsOfCart(
  lines: readonly CartLine[],
  remembered: readonly AppointmentRef[] = [],
): AppointmentRef[] {
  const refs = [
    ...lines.flatMap(({ appointmentRef, product }) =>
      appointmentRef && product.name.includes(appointmentRef.number) ? appointmentRef : [],
    ),
    ...remembered.filter(({ number }) => lines.some(({ product }) => product.name.includes(number))),
  ];
  return [...new Map(refs.map((ref) => [ref.id, ref])).values()];
}

/** What a booking names of them. */
export const appointmentIdsForBooking = (refs: AppointmentRef[]): string[] | undefined =>
  refs.length ? refs.slice(0, MAX_APPOINTMENTS_PER_ORDER).map(({ id }) => id) : undefined;

/** Will tell the cashier which appointments the service has linked to a booked sale. None can be paid here yet. */
export function settleAppointmentLinks(_refs: AppointmentRef[], _booked: unknown): void {}
