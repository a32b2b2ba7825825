import { fieldsOf, filledText, isRecord, listIn, withIds } from '../../platform/outsideData.ts';
import { api } from '../../service/api.ts';
import { statusOf } from '../../service/apiFailure.ts';
import { sendChoice } from '../../service/openChoices.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { dayFromToday } from '../../service/serviceClock.ts';
import { depositOpenCents, type Reservation, wholeReservation } from './reservation.ts';
import { type ReservationDeposit, readDeposit } from './reservationDeposit.ts';

/*
 * The one client of the service's reservations. A service has them for registers, or only for the owner.
 */

type Family = '/pos/reservations' | '/owner/reservations';

/** Set by the last answer, and held until the register works for another location. */
let ownersOnly = false;

export const resetReservationRouteProbe = (): void => {
  ownersOnly = false;
};

/** Asks at the register's address, and at the owner's where the service does not know that one. */
async function probe<Answer>(ask: (family: Family) => Promise<Answer>): Promise<Answer> {
  if (!ownersOnly) {
    try {
      const answer = await ask('/pos/reservations');
      ownersOnly = false;
      return answer;
    } catch (error) {
      if (statusOf(error) !== 404) throw error;
      ownersOnly = true;
    }
  }
  return ask('/owner/reservations');
}

const readReservations = (answer: unknown): Reservation[] =>
  withIds<Reservation>(listIn(answer, 'reservations', 'items')).map(wholeReservation);

/** The reservation in an answer, or the one that it is. */
function readReservation(answer: unknown): Partial<Reservation> | null {
  const reservation = [fieldsOf(answer).reservation, answer].find(isRecord);
  return reservation ? wholeReservation(reservation as Partial<Reservation> as Reservation) : null;
}

const at = (id: string): string => encodeURIComponent(id);

/** Days as "2026-03-07". */
export type ReservationDays = { date: string } | { startDate: string; endDate: string };

export const fetchReservations = (days: ReservationDays): Promise<Reservation[]> =>
  probe(async (family) => readReservations((await api.get(family, { params: days })).data));

/** Guests who wait for a table; none at a service that keeps no such list. */
export async function fetchWaitlist(): Promise<Reservation[]> {
  try {
    return await probe(async (family) => readReservations((await api.get(`${family}/waitlist`)).data));
  } catch (error) {
    if (statusOf(error) === 404) return [];
    throw error;
  }
}

export interface WalkIn {
  guestCount: number;
  customerName?: string;
  customerPhone?: string;
  tableNumber?: string | null;
}

/** Guests without a reservation. The answer tells whether they sit or wait. `party` tells one form from the next. */
export function createWalkIn(walkIn: WalkIn, party = ''): Promise<Partial<Reservation> | null> {
  const { guestCount, ...details } = walkIn;
  const given = Object.entries(details).filter(([, value]) => !!value);
  const body = { guestCount, ...Object.fromEntries(given) };
  return sendChoice(`walk-in ${party}`, body, (headers) =>
    probe(async (family) => readReservation((await api.post(`${family}/walk-in`, body, { headers })).data)),
  );
}

const atTable = (tableNumber: string | null | undefined) => (tableNumber ? { tableNumber } : {});

/** Without a table the guests get the one that is reserved, if any. */
export const seatReservation = (id: string, tableNumber?: string | null): Promise<Partial<Reservation> | null> =>
  probe(async (family) => readReservation((await api.post(`${family}/${at(id)}/seat`, atTable(tableNumber))).data));

export const setReservationStatus = (id: string, status: string, reason?: string): Promise<void> =>
  probe(async (family) => {
    await api.put(`${family}/${at(id)}/status`, { status, ...(reason && { reason }) });
  });

/** The service tells a waiting guest that a table is free. */
export const notifyTableReady = (id: string): Promise<void> =>
  sendChoice(`table-ready ${id}`, null, (headers) =>
    probe(async (family) => {
      await api.post(`${family}/${at(id)}/notify-table-ready`, {}, { headers });
    }),
  );

export interface OpenedOrder {
  orderId: string | null;
  reservation: Reservation | null;
  deposit: ReservationDeposit | null;
}

/** Seats the party, where it does not sit yet, and opens a ticket for it. */
export function openOrderFromReservation(id: string, tableNumber?: string | null): Promise<OpenedOrder> {
  const body = atTable(tableNumber);
  return sendChoice(`open-order ${id}`, body, async (headers) => {
    const { data } = await api.post(`/pos/reservations/${at(id)}/open-order`, body, { headers });
    const { orderId, order, reservation, deposit } = fieldsOf(data);
    const ids = [orderId, fieldsOf(order).id, fieldsOf(reservation).orderId];
    return {
      orderId: ids.map(filledText).find(Boolean) ?? null,
      reservation: readReservations([reservation])[0] ?? null,
      deposit: readDeposit(id, deposit),
    };
  });
}

/** What came in online and nobody has looked at yet; null when the service keeps no such list. */
export async function fetchNewReservations(): Promise<Reservation[] | null> {
  try {
    return readReservations((await api.get('/pos/reservations/new')).data);
  } catch (error) {
    if (statusOf(error) === 404) return null;
    throw error;
  }
}

/** For all registers of the location. */
export async function markReservationSeen(id: string): Promise<void> {
  await api.post(`/pos/reservations/${at(id)}/seen`, {});
}

/** Answers with how many there were. */
export async function markAllReservationsSeen(ids: string[]): Promise<number> {
  const { count } = fieldsOf((await api.post('/pos/reservations/seen-all', { ids })).data);
  return Number(count) || 0;
}

/** Offers another time to a guest who has asked for a table. Only the owner's address takes it. */
export async function sendCounterProposal(id: string, proposal: CounterProposal): Promise<void> {
  await sendChoice(`counter-proposal ${id}`, proposal, (headers) =>
    api.put(`/owner/reservations/${at(id)}/counter-proposal`, proposal, { headers }),
  );
}

/** As it was typed. */
export interface CounterProposal {
  date: string;
  time: string;
  note: string;
}

/** The first that fits. Who came yesterday may pay after midnight. */
async function findTodayReservation(fits: (reservation: Reservation) => boolean): Promise<Reservation | null> {
  for (const date of [dayFromToday(), dayFromToday(-1)]) {
    const found = (await fetchReservations({ date })).find(fits);
    if (found) return found;
  }
  return null;
}

/** The reservation whose guests sit at this ticket, or that was brought to it from another table. */
export const findTodayReservationForOrder = (
  orderId: string,
  reservationId: string | null = null,
): Promise<Reservation | null> =>
  findTodayReservation((reservation) => reservation.orderId === orderId || reservation.id === reservationId);

/** What is left of the deposit of those for whom a ticket was opened. */
export async function depositCentsOfTicket({ id, reservationId }: OrderRecord): Promise<number> {
  const party = reservationId ? await findTodayReservationForOrder(id) : null;
  return party ? depositOpenCents(party) : 0;
}

/** The party that was seated at a table, paid a deposit, and has ordered nothing on a ticket of its own. */
export async function findPartyWithoutOrder(tableNumber: string): Promise<Reservation | null> {
  const party = await findTodayReservation(
    (reservation) =>
      reservation.status === 'SEATED' && reservation.tableNumber === tableNumber && depositOpenCents(reservation) > 0,
  );
  if (!party?.orderId) return party;
  const { data } = await api.get<OrderRecord | null>(`/pos/orders/${at(party.orderId)}`);
  return data?.items?.length ? null : party;
}
