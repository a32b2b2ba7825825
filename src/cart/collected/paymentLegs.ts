import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs, wholeCents } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { textOf } from '../../platform/outsideData.ts';
import { paidWithName } from '../../shop/paymentType.ts';
import type { CardDetails } from '../../terminals/cardDetails.ts';
import { redeemedPointsCents } from '../redeemedPoints.ts';

/** One collected part of a split payment. */
export interface PaymentLeg {
  paymentTypeId: string;
  paymentTypeName: string;
  isCash: boolean;
  /** The part of the sale that this leg pays, the cart's tip included. */
  amountCents: number;
  /** The cash handed over, when it was more. */
  givenCents?: number;
  /** The reservation's id on a deposit, the hold's id on a customer card. */
  reference?: string;

  terminalRef?: string | null;
  cardBrand?: string | null;
  cardLast4?: string | null;
  approvalCode?: string | null;
  capturedAt?: string | null;
  terminalProvider?: string | null;
  /** Tip that the customer added at the terminal on top of the leg's amount. */
  terminalTipCents?: number;

  /** A reservation's deposit: paid earlier, so it never counts as collected money. */
  isDeposit?: true;
  customerCard?: { accountId: string; holdId: string; name: string; balanceAfterCents: number | null };
}

/** A card charge that is not booked yet. It lives in memory only. */
export interface ChargedCard extends CardDetails {
  /** What this sale counts as charged. */
  chargedAmountCents: number;
  /** The payment type that was selected when the card was charged. */
  chargedPaymentTypeId: string;
  /** The legs collected before the charge, deposits included. */
  chargedSplitLegs?: PaymentLeg[];
  /** Tip added at the terminal on top of the requested amount. */
  terminalTipSurplusCents?: number;
}

/** What the collected money of a cart is read from. */
export interface CollectingCart {
  paidSplitLegs: PaymentLeg[] | null;
  chargedCard: ChargedCard | null;
}

export interface CollectedMoney {
  legs: PaymentLeg[];
  charged: ChargedCard | null;
  cents: number;
}

/** By how much legs may exceed the amount due without counting as overpaid. */
export const OVERPAY_TOLERANCE_CENTS = 5;

const atLeastZero = (value: unknown): number => Math.max(0, wholeCents(value));
const sumOf = (legs: PaymentLeg[]): number => legs.reduce((sum, leg) => sum + wholeCents(leg.amountCents), 0);
/** Money taken in for this sale: no deposit, and an amount. */
const isCollected = (leg: PaymentLeg): boolean => !leg.isDeposit && wholeCents(leg.amountCents) > 0;
/** A typed amount in Rappen; 0 when it is no valid positive amount. */
export function parseLegAmountCents(value: unknown): number {
  if (typeof value !== 'string' && typeof value !== 'number') return 0;
  const text = String(value).trim().replace(',', '.');
  return /^\d+(\.\d{0,2})?$/.test(text) ? Math.round(Number(text) * 100) : 0;
}

/** The amount of the next leg or charge: in split mode the typed part of the rest, else all of it. */
export function splitLegChargeCents(entry: { isSplitMode: boolean; dueCents: number; enteredText: unknown }): number {
  const due = atLeastZero(entry.dueCents);
  const entered = entry.isSplitMode ? parseLegAmountCents(entry.enteredText) : 0;
  return entered > 0 ? Math.min(entered, due) : due;
}

/** Whether a charge pays only part of the open rest. */
export function isPartialSplitLeg(entry: { isSplitMode: boolean; chargeCents: number; dueCents: number }): boolean {
  const charge = wholeCents(entry.chargeCents);
  return entry.isSplitMode && charge > 0 && charge < wholeCents(entry.dueCents);
}

/** A terminal's tip never enlarges the leg itself. */
export function chargedLegParts(
  requestedCents: number,
  chargedCents: number | null | undefined,
): { amountCents: number; terminalTipCents: number } {
  const requested = atLeastZero(requestedCents);
  const charged = wholeCents(chargedCents);
  if (charged <= 0) return { amountCents: requested, terminalTipCents: 0 };
  return { amountCents: Math.min(charged, requested), terminalTipCents: Math.max(0, charged - requested) };
}

type CardData = Pick<
  PaymentLeg,
  'terminalRef' | 'cardBrand' | 'cardLast4' | 'approvalCode' | 'capturedAt' | 'terminalProvider'
>;

/** What tells a card payment from others; null where the terminal gave nothing. */
export const cardDataOf = (card: CardData | undefined) => ({
  terminalRef: card?.terminalRef ?? null,
  cardBrand: card?.cardBrand ?? null,
  cardLast4: card?.cardLast4 ?? null,
  approvalCode: card?.approvalCode ?? null,
  capturedAt: card?.capturedAt ?? null,
  terminalProvider: card?.terminalProvider ?? null,
});

export const chargedCardAsLeg = (
  card: ChargedCard,
  amountCents: number,
  type: { id: string; name: string },
): PaymentLeg => ({
  paymentTypeId: card.chargedPaymentTypeId || type.id,
  paymentTypeName: type.name,
  isCash: false,
  amountCents,
  ...cardDataOf(card),
});

/** What was collected before the card was charged. */
export const chargedLegsCents = (card: ChargedCard): number =>
  (card.chargedSplitLegs ?? []).reduce((sum, leg) => sum + atLeastZero(leg.amountCents), 0);

export type RebookComparison =
  | { kind: 'unknown' | 'match' }
  | { kind: 'less'; chargedCents: number; dueCents: number; openCents: number }
  | { kind: 'tip'; tipCents: number }
  | { kind: 'more'; chargedCents: number; dueCents: number; surplusCents: number };

/** Compares a charge that waits to be booked with the amount now due. */
export function compareRebookAmount(card: ChargedCard, due: number): RebookComparison {
  if (!Number.isFinite(card.chargedAmountCents) || !Number.isFinite(due)) return { kind: 'unknown' };
  const chargedCents = wholeCents(card.chargedAmountCents);
  const dueCents = wholeCents(due);
  if (chargedCents === dueCents) return { kind: 'match' };
  if (chargedCents < dueCents) return { kind: 'less', chargedCents, dueCents, openCents: dueCents - chargedCents };
  // A tip that is kept apart is no part of what was charged.
  const tipCents = card.terminalTipSurplusCents ? 0 : wholeCents(card.terminalTipExtraCents);
  if (tipCents > 0 && !card.chargedSplitLegs && chargedCents - tipCents === dueCents) return { kind: 'tip', tipCents };
  return { kind: 'more', chargedCents, dueCents, surplusCents: chargedCents - dueCents };
}

/** The leg that carries the cart's tip: the first one large enough, never a deposit. */
export function pickTipLegIdx(legs: PaymentLeg[], tip: number): number {
  const tipCents = atLeastZero(tip);
  const first = legs.findIndex((leg) => !leg.isDeposit);
  const reaching = legs.findIndex((leg) => !leg.isDeposit && wholeCents(leg.amountCents) >= tipCents);
  return Math.max(0, tipCents > 0 && reaching >= 0 ? reaching : first);
}

/** The tip booked on a leg: the cart's, when this leg carries it, and the terminal's. */
export const splitLegTipCents = (leg: PaymentLeg, index: number, tipLegIndex: number, tip: number): number =>
  (index === tipLegIndex ? atLeastZero(tip) : 0) + atLeastZero(leg.terminalTipCents);

export const collectedLegs = (legs: PaymentLeg[] | null | undefined): PaymentLeg[] =>
  Array.isArray(legs) ? legs.filter((leg) => leg && isCollected(leg)) : [];

export const collectedCents = (legs: PaymentLeg[] | null | undefined): number => sumOf(collectedLegs(legs));

/** "Karte ···4242". */
export function splitLegLabel(leg: Pick<PaymentLeg, 'paymentTypeName' | 'cardLast4'>): string {
  const digits = textOf(leg.cardLast4).replace(/\D/g, '').slice(-4);
  const name = paidWithName(textOf(leg.paymentTypeName), useLanguageStore.getState().t);
  return `${name}${digits && ` ···${digits}`}`;
}

export const splitLegsListText = (legs: PaymentLeg[] | null | undefined): string =>
  collectedLegs(legs)
    .map((leg) => `${splitLegLabel(leg)}: CHF ${formatFrancs(wholeCents(leg.amountCents))}`)
    .join('\n');

/** By how much legs exceed the amount due, from the amount still open. */
export function overpaidCents(open: number): number {
  const openCents = wholeCents(open);
  return openCents < -OVERPAY_TOLERANCE_CENTS ? -openCents : 0;
}

/** By how much kept legs exceed what the cart now costs; 0 also when that cannot be computed. */
export function keptLegsOverpaidCents(
  cart: { getSettleTotalCents?: () => number; tipCents: number; vPointsRedeem: { amountCents: number } | null },
  legs: PaymentLeg[],
): number {
  try {
    const { getSettleTotalCents, tipCents, vPointsRedeem } = cart;
    if (!getSettleTotalCents) return 0;
    const pointsCents = redeemedPointsCents({ getSettleTotalCents, tipCents, vPointsRedeem });
    const due = wholeCents(getSettleTotalCents()) + wholeCents(tipCents) - pointsCents;
    return overpaidCents(due - sumOf(legs ?? []));
  } catch (error) {
    console.warn('[collectedMoneyLock] Überzahlung beim Öffnen nicht prüfbar:', messageOf(error));
    return 0;
  }
}

/** The money already taken in for a cart, or null. */
export function collectedMoneyOf(cart: CollectingCart | null | undefined): CollectedMoney | null {
  if (!cart) return null;
  const legs = (cart.paidSplitLegs ?? []).filter(isCollected);
  const charged = cart.chargedCard ?? null;
  if (!legs.length && !charged) return null;
  return { legs, charged, cents: sumOf(legs) + atLeastZero(charged?.chargedAmountCents) };
}

/** The same in Rappen. When the test itself fails it answers 1, so that nothing that lowers the sale is let through. */
export function collectedMoneyCents(cart: CollectingCart | null | undefined): number {
  try {
    return Math.max(0, collectedMoneyOf(cart)?.cents ?? 0);
  } catch (error) {
    console.warn('[collectedMoneyLock] Prüfung gescheitert — gesperrt:', messageOf(error));
    return 1;
  }
}
