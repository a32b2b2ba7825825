import { wholeCents } from '../../money.ts';
import { fieldsOf, filledText, textOf } from '../../platform/outsideData.ts';
import { isOnlineDepositType, type PaymentType } from '../../shop/paymentType.ts';

/** What a guest paid online for a reservation and has not used up yet. */
export interface ReservationDeposit {
  reservationId: string;
  availableCents: number;
  /** The payment type that books it. */
  paymentTypeId: string;
  paymentTypeName: string;
  /** Of whom it is, where that is not certain: then it counts only when the cashier says so. */
  customerName?: string;
}

/** What the service says is left of the deposit when it opens the reservation's ticket; null when nothing is. */
export function readDeposit(reservationId: string, sent: unknown): ReservationDeposit | null {
  const { availableCents, paymentTypeId, paymentTypeName } = fieldsOf(sent);
  const cents = typeof availableCents === 'number' ? wholeCents(availableCents) : 0;
  const typeId = filledText(paymentTypeId);
  if (cents <= 0 || !typeId) return null;
  return { reservationId, availableCents: cents, paymentTypeId: typeId, paymentTypeName: textOf(paymentTypeName) };
}

/** Whether the service names its payment types by codes at all. */
export const paymentTypesCarryCode = (types: PaymentType[]): boolean => types.some(({ code }) => !!code);

/** The type under which a deposit paid online is booked. */
export const findOnlineDepositPaymentType = (types: PaymentType[]): PaymentType | null =>
  types.find((type) => isOnlineDepositType(type) && type.isActive !== false) ?? null;
