import { textOf } from '../platform/outsideData.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';
import { isQueuedOffline } from '../service/queue/queueableWrites.ts';
import type { AppointmentRef, CartLine } from './lines/cartLine.ts';

/*
 * Which appointments a sale pays: its lines name them, also across parking.
 */

export const MAX_APPOINTMENTS_PER_ORDER = 5;
/** Where a booking names them, and where its answer speaks of them. */
export const APPOINTMENT_IDS_FIELD = 'appointmentIds';
export const APPOINTMENT_LINKS_FIELD = 'appointmentLinks';

const MOST_PARKED = 200;
const LONGEST_ID = 100;

/** Without those that nobody could link to anything. */
export const validAppointmentRefs = (refs: readonly AppointmentRef[]): AppointmentRef[] =>
  refs.flatMap((ref) => {
    const [id, number] = [textOf(ref?.id), textOf(ref?.number)];
    return id && id.length <= LONGEST_ID && number ? { id, number } : [];
  });

const isPartOfWord = (letter: string | undefined): boolean => !!letter && /[\p{L}\p{N}]/u.test(letter);

/** Whether a name holds the number as such: "1023" does not stand for 102. */
export function namesNumber(name: unknown, number: string): boolean {
  const text = textOf(name);
  for (let at = text.indexOf(number); number && at >= 0; at = text.indexOf(number, at + 1))
    if (!isPartOfWord(text[at - 1]) && !isPartOfWord(text[at + number.length])) return true;
  return false;
}

/** Whether a line pays this appointment. Lines of a ticket that was parked have nothing but their name to tell. */
export const paysAppointment = ({ appointmentRef, product }: CartLine, { id, number }: AppointmentRef): boolean =>
  appointmentRef ? appointmentRef.id === id : namesNumber(product.name, number);

/** The appointments that parked tickets pay, by ticket id, newest last: a ticket's stored lines do not name them. */
const parked = new Map<string, AppointmentRef[]>();

export const parkedAppointmentRefs = (ticketId: string | null | undefined): AppointmentRef[] =>
  parked.get(ticketId ?? '') ?? [];

/** Remembers what a ticket pays that was just parked, until it is parked without that. */
export function rememberParkedAppointments(saved: OrderRecord, refs: AppointmentRef[]): void {
  if (isQueuedOffline(saved) || !saved.id) return;
  parked.delete(saved.id);
  const valid = validAppointmentRefs(refs);
  if (valid.length) parked.set(saved.id, valid);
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
    ...remembered.filter((ref) => lines.some((line) => paysAppointment(line, ref))),
  ];
  return [...new Map(validAppointmentRefs(refs).map((ref) => [ref.id, ref])).values()];
}

/** What a booking names of them. */
export const appointmentIdsForBooking = (refs: AppointmentRef[]): string[] | undefined =>
  refs.length ? refs.slice(0, MAX_APPOINTMENTS_PER_ORDER).map(({ id }) => id) : undefined;

/** An appointment whose line was put into the cart, until its sale is linked to it. */
export interface PendingAppointmentCheckout extends AppointmentRef {
  /** When its line was put there. */
  ts: number;
}

let pending: PendingAppointmentCheckout | null = null;

export const getPendingAppointmentCheckout = (): PendingAppointmentCheckout | null => pending;

export const setPendingAppointmentCheckout = (checkout: PendingAppointmentCheckout): void => {
  pending = checkout;
};

/** Without an id, whichever it is. */
export function clearPendingAppointmentCheckout(appointmentId?: string): void {
  if (!appointmentId || pending?.id === appointmentId) pending = null;
}

/** Another location has other appointments. */
export function resetAppointmentLinkMemory(): void {
  pending = null;
  parked.clear();
}
