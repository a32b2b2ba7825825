import { wholeCents } from '../money.ts';
import { now } from '../platform/clock.ts';
import { listIn, withIds } from '../platform/outsideData.ts';
import { api } from '../service/api.ts';
import { statusOf } from '../service/apiFailure.ts';
import { isOnlineDepositType, type PaymentType } from '../shop/paymentType.ts';

/** A reservation as the service lists it; so far only what the payment of its ticket needs. */
export interface Reservation {
  id: string;
  /** "SEATED" once the guests are here. */
  status?: string | null;
  /** The ticket that was opened for it. */
  orderId?: string | null;
  /** Paid online, and what of it has paid an order already. */
  depositCents?: number | null;
  depositAppliedCents?: number | null;
  depositPaidAt?: string | null;
}

/** A service without the register's list answers with the owner's. */
async function fetchReservations(query: { date: string }): Promise<Reservation[]> {
  const get = async (path: string): Promise<Reservation[]> => {
    const { data } = await api.get(path, { params: query });
    return withIds(listIn(data, 'reservations', 'items'));
  };
  try {
    return await get('/pos/reservations');
  } catch (error) {
    if (statusOf(error) !== 404) throw error;
    return get('/owner/reservations');
  }
}

function today(): string {
  const date = new Date(now());
  const twoDigits = (value: number) => String(value).padStart(2, '0');
  return `${date.getFullYear()}-${twoDigits(date.getMonth() + 1)}-${twoDigits(date.getDate())}`;
}

/** Today's reservation whose guests sit at this ticket. */
export async function findTodayReservationForOrder(orderId: string): Promise<Reservation | null> {
  const reservations = await fetchReservations({ date: today() });
  return reservations.find((reservation) => reservation.orderId === orderId) ?? null;
}

/** What is left of a paid deposit. */
export const depositOpenCents = ({ depositCents, depositAppliedCents, depositPaidAt }: Reservation): number =>
  depositPaidAt ? Math.max(0, wholeCents(depositCents) - wholeCents(depositAppliedCents)) : 0;

/** Whether the service names its payment types by codes at all. */
export const paymentTypesCarryCode = (types: PaymentType[]): boolean => types.some(({ code }) => !!code);

/** The type under which a deposit paid online is booked. */
export const findOnlineDepositPaymentType = (types: PaymentType[]): PaymentType | null =>
  types.find((type) => isOnlineDepositType(type) && type.isActive !== false) ?? null;
