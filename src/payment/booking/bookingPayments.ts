import { cardDataOf, type PaymentLeg, pickTipLegIdx, splitLegTipCents } from '../../cart/collected/paymentLegs.ts';
import { CASH_RECYCLER } from '../../cart/collected/unbookedCash.ts';
import { wholeCents } from '../../money.ts';
import type { PaidSale } from './paidSale.ts';

/** One payment of a sale as the service books it. The tip is no part of the amount. */
export interface BookingPayment {
  paymentTypeId: string;
  amountCents: number;
  tipCents: number;
  /** Cash handed over, when it was more. */
  givenCents?: number | undefined;
  reference: string | null;
  terminalRef: string | null;
  cardBrand: string | null;
  cardLast4: string | null;
  approvalCode: string | null;
  capturedAt: string | null;
  terminalProvider: string | null;
  /** Cash in another currency; only on the one payment of a sale. */
  tenderCurrency?: string | null;
  tenderAmountCents?: number | null;
  fxRate?: number | null;
}

const atLeastZero = (cents: unknown): number => Math.max(0, wholeCents(cents));

/** The tip that is left to pay once the points have paid the goods. */
const payableTipCents = ({ settleTotalCents, tipCents, pointsCents }: PaidSale['amounts']): number =>
  Math.max(0, tipCents - Math.max(0, pointsCents - settleTotalCents));

/** The legs that a booking carries: those collected now, else those that a charged card came after. */
export const bookedLegs = ({ isSplitMode, paidSplitLegs, card }: PaidSale): PaymentLeg[] =>
  isSplitMode && paidSplitLegs.length ? paidSplitLegs : (card?.chargedSplitLegs ?? []);

/** What a terminal charged after the legs. */
function restCents({ card, extSplitFinal, amounts }: PaidSale, legs: PaymentLeg[]): number {
  if (!card && !extSplitFinal) return 0;
  const legsCents = legs.reduce((sum, leg) => sum + wholeCents(leg.amountCents), 0);
  return atLeastZero(card?.chargedAmountCents ?? amounts.grandTotalCents - amounts.pointsCents - legsCents);
}

function legPayments(sale: PaidSale, legs: PaymentLeg[]): BookingPayment[] {
  const { card, amounts, selectedType } = sale;
  const rest = restCents(sale, legs);
  let tipLeft = payableTipCents(amounts);
  const tipLeg = pickTipLegIdx(legs, tipLeft);
  /** No payment carries more tip than it brought in. */
  const tipOutOf = (amountCents: number): number => {
    const cents = Math.min(tipLeft, atLeastZero(amountCents));
    tipLeft -= cents;
    return cents;
  };
  const tips = legs.map((leg, index) => (index < tipLeg || leg.isDeposit ? 0 : tipOutOf(leg.amountCents)));
  const restTip = tipOutOf(rest);
  const depositTip = (leg: PaymentLeg) => (leg.isDeposit ? tipOutOf(leg.amountCents) : 0);

  const payments = legs.map((leg, index): BookingPayment => {
    const tip = (tips[index] ?? 0) + depositTip(leg);
    return {
      paymentTypeId: leg.paymentTypeId,
      amountCents: wholeCents(leg.amountCents) - tip,
      tipCents: splitLegTipCents(leg, index, index, tip),
      givenCents: leg.givenCents,
      reference: leg.reference ?? leg.terminalRef ?? null,
      ...cardDataOf(leg),
    };
  });
  if (rest > 0)
    payments.push({
      paymentTypeId: card?.chargedPaymentTypeId ?? selectedType?.id ?? '',
      amountCents: rest - restTip,
      tipCents: restTip + atLeastZero(card?.terminalTipSurplusCents),
      reference: card?.terminalRef ?? null,
      ...cardDataOf(card),
    });
  return payments;
}

function singlePayment({ card, recycler, selectedType, amounts }: PaidSale): BookingPayment {
  const { settleTotalCents, pointsCents, dueCents, enteredCents, givenChfCents, eurRate } = amounts;
  const eurMode = amounts.eurMode && !card && !recycler;
  const typedCents = selectedType?.isCash && !card && givenChfCents > dueCents ? givenChfCents : undefined;
  const reference = recycler?.seqNo ?? card?.terminalRef ?? null;
  return {
    paymentTypeId: card?.chargedPaymentTypeId ?? selectedType?.id ?? '',
    amountCents: Math.max(0, settleTotalCents - pointsCents),
    tipCents: payableTipCents(amounts) + atLeastZero(card?.terminalTipSurplusCents),
    givenCents: recycler?.givenCents ?? (eurMode ? Math.max(givenChfCents, dueCents) : typedCents),
    ...cardDataOf(card),
    reference,
    terminalRef: reference,
    terminalProvider: recycler ? CASH_RECYCLER : (card?.terminalProvider ?? null),
    tenderCurrency: eurMode ? 'EUR' : null,
    tenderAmountCents: eurMode ? enteredCents : null,
    fxRate: eurMode ? eurRate : null,
  };
}

/**
 * The payments of a sale: one for each leg and one for what a terminal charged after them, else a single one. None for an
 * invoice and for a sale that points pay.
 */
export function bookingPaymentsOf(sale: PaidSale): BookingPayment[] {
  const { pointsCents, grandTotalCents } = sale.amounts;
  const legs = bookedLegs(sale);
  if (sale.invoice) return [];
  if (legs.length) return legPayments(sale, legs);
  return pointsCents > 0 && pointsCents >= grandTotalCents ? [] : [singlePayment(sale)];
}
