/*
 * Turns the payments a register sends into records, fits them to the bill and uses up deposits.
 * readPayments checks the sent entries against the shop's active payment types and stamps them,
 * and clampPayments then cuts any excess off those same objects. redeemDeposits has to come after
 * the clamp: it adds the amountCents it finds to the reservation, and an uncut amount would use up
 * more of the deposit than was booked.
 */
import { sum, wholeNumber } from '../goods/prices.ts';
import { refuseWithoutHold } from '../guests/cardAccounts.ts';
import type { Caller } from '../requests/caller.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import type { Order, Payment } from './orderRecord.ts';

export type SentPayment = Partial<Omit<Payment, 'id' | 'createdAt' | 'cashierUserId' | 'paymentType'>>;

/** Reads sent payments and refuses what no till could have taken. */
export function readPayments(shop: Shop, { staff }: Caller, sent: SentPayment[] = []): Payment[] {
  return sent.map((payment) => {
    const paymentType = shop.paymentTypes.find(({ id, isActive }) => id === payment.paymentTypeId && isActive);
    if (!paymentType) throw new Refusal(400, 'payment_type_invalid');
    const amountCents = wholeNumber(payment.amountCents, 'amountCents');
    const tipCents = wholeNumber(payment.tipCents ?? 0, 'tipCents');
    // Money handed over must cover amount and tip: for 1850 and 150 a givenCents of 2000 passes
    // and 1999 is refused.
    if (payment.givenCents != null && payment.givenCents < amountCents + tipCents)
      throw new Refusal(400, 'given_too_low', { payment });
    if (paymentType.code === 'ONLINE_DEPOSIT' && amountCents > openDeposit(shop, payment.reference))
      throw new Refusal(400, 'deposit_exceeded');
    // The sent fields are spread first, so that the id, time, cashier and type set here win over
    // sent ones.
    const read = {
      ...payment,
      id: shop.id(),
      createdAt: new Date(shop.now()).toISOString(),
      cashierUserId: staff.id,
      paymentTypeId: paymentType.id,
      paymentType,
      amountCents,
      tipCents,
    };
    refuseWithoutHold(shop, read);
    return read;
  });
}

function openDeposit(shop: Shop, reservationId: unknown): number {
  const reservation = shop.reservations.find(({ id }) => id === reservationId);
  // With 5000 paid and 2000 applied, 3000 are open. An unknown reservation or an unpaid deposit
  // gives 0.
  return reservation?.depositPaidAt ? reservation.depositCents - reservation.depositAppliedCents : 0;
}

/** Deposits are used up once the sale is booked. */
export function redeemDeposits(shop: Shop, payments: Payment[]): void {
  for (const { paymentType, reference, amountCents } of payments) {
    const reservation = shop.reservations.find(({ id }) => id === reference);
    if (paymentType.code === 'ONLINE_DEPOSIT' && reservation) reservation.depositAppliedCents += amountCents;
  }
}

export const paidCents = ({ payments }: Pick<Order, 'payments'>): number =>
  sum(payments.map(({ amountCents }) => amountCents));

/**
 * Money that was taken beyond the amount due is not booked, but the cashier hears of it. Too little is refused.
 * Returns what the answer says about it.
 */
export function clampPayments(payments: Payment[], dueCents: number): object {
  const originalSumCents = paidCents({ payments });
  // An empty list is refused even when nothing is due, so a caller with a free sale must skip this
  // function.
  if (!payments.length || originalSumCents < dueCents)
    throw new Refusal(400, payments.length ? 'payments_too_low' : 'payments_required', { dueCents, originalSumCents });
  let tooMuch = originalSumCents - dueCents;
  if (!tooMuch) return {};
  const paymentClamped = { originalSumCents, bookedSumCents: dueCents, differenceCents: tooMuch };
  // Excess comes off the last payment first: 1000 and 2000 against 2500 due become 1000 and 1500.
  // toReversed copies only the array, so the caller's payments change.
  for (const payment of payments.toReversed()) {
    const cut = Math.min(tooMuch, payment.amountCents);
    payment.amountCents -= cut;
    tooMuch -= cut;
  }
  return { paymentClamped };
}
