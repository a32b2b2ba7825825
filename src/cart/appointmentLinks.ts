import type { AppointmentRef, CartLine } from './lines/cartLine.ts';

const MAX_APPOINTMENTS_PER_ORDER = 5;

/** The appointments that the lines of a cart pay, each once. */
export function appointmentRefsOfCart(lines: readonly CartLine[]): AppointmentRef[] {
  const refs = lines.flatMap(({ appointmentRef, product }) =>
    appointmentRef && product.name.includes(appointmentRef.number) ? appointmentRef : [],
  );
  return [...new Map(refs.map((ref) => [ref.id, ref])).values()];
}

/** What a booking names of them. */
export const appointmentIdsForBooking = (refs: AppointmentRef[]): string[] | undefined =>
  refs.length ? refs.slice(0, MAX_APPOINTMENTS_PER_ORDER).map(({ id }) => id) : undefined;

/** Will tell the cashier which appointments the service has linked to a booked sale. None can be paid here yet. */
export function settleAppointmentLinks(_refs: AppointmentRef[], _booked: unknown): void {}
