import { type PaymentLeg, splitLegChargeCents } from '../../cart/collected/paymentLegs.ts';
import { CASH_RECYCLER } from '../../cart/collected/unbookedCash.ts';
import { redeemedPointsCents } from '../../cart/redeemedPoints.ts';
import type { CartState } from '../../cart/store/cartState.ts';
import { amountOf, roundChf5, wholeCents } from '../../money.ts';
import type { LocationFeatures } from '../../shop/featuresStore.ts';
import type { PaymentType } from '../../shop/paymentType.ts';

/** What the cashier has chosen and typed. */
export interface PaymentEntry {
  selectedType: PaymentType | null;
  /** From the keypad: francs, or euros in euro mode. */
  enteredText: string;
  cashCurrency: 'CHF' | 'EUR';
  isSplitMode: boolean;
  /** The legs collected so far, a deposit first. */
  paidSplitLegs: PaymentLeg[];
}

export type PayableCart = Pick<CartState, 'tipCents' | 'vPointsRedeem'> & {
  getSettleTotalCents: () => number;
};

export interface PaymentAmounts {
  /** For the goods, to 5 Rappen. */
  settleTotalCents: number;
  tipCents: number;
  grandTotalCents: number;
  legsCents: number;
  pointsCents: number;
  /** What legs and points leave open; negative when they are more. */
  openCents: number;
  /** What the next payment is about: in split mode the open rest. */
  dueCents: number;
  /** What the next leg or charge takes. */
  chargeCents: number;
  pointsCoverAll: boolean;
  /** It costs nothing, or a voucher pays for all of it: there is nothing to type or to charge. */
  zeroSale: boolean;

  enteredCents: number;
  /** Cash is given in euros. */
  eurMode: boolean;
  /** Francs for one euro; 0 when the location takes none. */
  eurRate: number;
  eurDueCents: number;
  givenChfCents: number;
  changeCents: number;
  /** Nothing is missing: the typed cash, the legs or the points pay for all of it. */
  coversSale: boolean;
}

/** Cash is handed back to 5 Rappen. */
export const changeFor = (givenCents: number, dueCents: number): number =>
  Math.max(0, roundChf5(givenCents - dueCents));

/** What the guest who pays last gets back. The others have theirs already, as has who paid at the cash recycler. */
export function changeOfLastLeg(legs: PaymentLeg[]): number {
  const { givenCents = 0, amountCents = 0, terminalProvider } = legs.at(-1) ?? {};
  return terminalProvider === CASH_RECYCLER ? 0 : changeFor(givenCents, amountCents);
}

/** All amounts of a payment, from the cart and what was typed. Nothing of it is ever kept. */
export function paymentAmounts(
  cart: PayableCart,
  entry: PaymentEntry,
  features: Pick<LocationFeatures, 'eurCash' | 'eurRate'>,
): PaymentAmounts {
  const { selectedType, enteredText, isSplitMode, paidSplitLegs } = entry;
  const isCash = selectedType?.isCash === true;

  const settleTotalCents = cart.getSettleTotalCents();
  const tipCents = wholeCents(cart.tipCents);
  const grandTotalCents = settleTotalCents + tipCents;
  const legsCents = paidSplitLegs.reduce((sum, leg) => sum + wholeCents(leg.amountCents), 0);
  const pointsCents = redeemedPointsCents(cart);
  const openCents = grandTotalCents - legsCents - pointsCents;
  const dueCents = isSplitMode ? openCents : grandTotalCents - pointsCents;

  const enteredCents = wholeCents(amountOf(enteredText) * 100);
  const eurRate = features.eurCash ? Math.max(0, amountOf(features.eurRate)) : 0;
  const eurMode = isCash && !isSplitMode && entry.cashCurrency === 'EUR' && eurRate > 0;
  const eurDueCents = eurMode ? wholeCents(dueCents / eurRate) : 0;
  const worthCents = eurMode ? wholeCents(enteredCents * eurRate) : enteredCents;
  // Whoever gives the euros asked for has paid, or what there are coins for, also where that leaves a Rappen open.
  const isEnough = enteredCents >= (eurMode ? eurDueCents : roundChf5(dueCents));
  const givenChfCents = isEnough ? Math.max(worthCents, dueCents) : worthCents;

  const pointsCoverAll = !isSplitMode && pointsCents > 0 && dueCents <= 0;
  const zeroSale = !isSplitMode && grandTotalCents === 0 && pointsCents === 0;
  const cashIsEnough = isCash && enteredText !== '' && givenChfCents >= dueCents;

  return {
    settleTotalCents,
    tipCents,
    grandTotalCents,
    legsCents,
    pointsCents,
    openCents,
    dueCents,
    chargeCents: splitLegChargeCents({ isSplitMode, dueCents, enteredText }),
    pointsCoverAll,
    zeroSale,
    enteredCents,
    eurMode,
    eurRate,
    eurDueCents,
    givenChfCents,
    changeCents: isCash ? changeFor(givenChfCents, dueCents) : 0,
    coversSale: pointsCoverAll || zeroSale || (isSplitMode ? openCents <= 0 : cashIsEnough),
  };
}
