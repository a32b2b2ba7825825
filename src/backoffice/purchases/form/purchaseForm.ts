import { roundChf5, toCents, wholeTextNumber } from '../../../money.ts';
import type { IdType, Metal, MetalPrices, PayoutMethod } from '../purchase.ts';

/** Whose gold it is, as typed. */
export interface PurchaseForm {
  sellerName: string;
  sellerStreet: string;
  sellerPostalCode: string;
  sellerCity: string;
  /** "1951-04-17". */
  sellerBirthDate: string;
  sellerIdType: IdType | '';
  sellerIdNumber: string;
  sellerIdIssuer: string;
  idVerified: boolean;
  /** Of the card index, when the seller was found there. */
  posContactId: string;
}

/** One thing that is bought, as typed. */
export interface PurchaseFormRow {
  description: string;
  metal: Metal;
  /** Per mille. */
  fineness: string;
  grossGrams: string;
  /** In francs, where it was agreed. */
  amount: string;
  stones: string;
}

export interface TypedPurchase {
  seller: PurchaseForm;
  /** Each with a name of its own, so that a row keeps its fields when another one goes. */
  rows: (PurchaseFormRow & { key: number })[];
  payoutMethod: PayoutMethod;
  payoutIban: string;
  notes: string;
  signedOnPaper: boolean;
}

export const emptySeller: PurchaseForm = {
  sellerName: '',
  sellerStreet: '',
  sellerPostalCode: '',
  sellerCity: '',
  sellerBirthDate: '',
  sellerIdType: '',
  sellerIdNumber: '',
  sellerIdIssuer: '',
  idVerified: false,
  posContactId: '',
};

export const freshRow: PurchaseFormRow = {
  description: '',
  metal: 'GOLD',
  fineness: '750',
  grossGrams: '',
  amount: '',
  stones: '',
};

export const FINENESS_PRESETS: Readonly<Record<Metal, readonly number[]>> = {
  GOLD: [333, 375, 585, 750, 916, 999],
  SILVER: [800, 835, 925, 999],
  PLATINUM: [900, 950, 999],
  PALLADIUM: [500, 950, 999],
};

/** What a metal usually is: the finest that is not pure. */
export const usualFineness = (metal: Metal): string => String(FINENESS_PRESETS[metal].at(-2));

/** The whole number at the beginning; 0 without one. */
const finenessOf = ({ fineness }: PurchaseFormRow): number => Number.parseInt(fineness, 10) || 0;

/** What is no number counts as nothing. */
const gramsOf = ({ grossGrams }: PurchaseFormRow): number => wholeTextNumber(grossGrams) || 0;

/** What a row is worth, before the service has said so. */
export interface PurchaseItemFigures {
  fineGrams: number;
  /** For a gram of fine metal; null for a metal without a price. */
  rate: number | null;
  computed: number | null;
  /** What was agreed, else what was computed; in cash, to 5 Rappen. */
  amount: number | null;
}

export function itemFigures(
  row: PurchaseFormRow,
  metalPrices: MetalPrices | null,
  payoutMethod: PayoutMethod,
): PurchaseItemFigures {
  const fineGrams = Math.round(gramsOf(row) * finenessOf(row)) / 1000;
  const rate = metalPrices?.prices[row.metal]?.pricePerGramCents ?? null;
  const computed = rate === null ? null : Math.round(fineGrams * rate);
  const exact = (row.amount.trim() ? toCents(row.amount) : null) ?? computed;
  const amount = payoutMethod === 'CASH' && exact !== null ? roundChf5(exact) : exact;
  return { fineGrams, rate, computed, amount };
}

type Paid = Pick<TypedPurchase, 'rows' | 'payoutMethod'>;

export const totalOf = ({ rows, payoutMethod }: Paid, metalPrices: MetalPrices | null): number =>
  rows.reduce((total, row) => total + (itemFigures(row, metalPrices, payoutMethod).amount ?? 0), 0);

/** Whether the law wants to know who gets so much cash. The service insists on it; the form only says so. */
export function isIdRequired(typed: Paid, metalPrices: MetalPrices | null): boolean {
  const threshold = metalPrices?.idThresholdCents ?? null;
  return threshold !== null && typed.payoutMethod === 'CASH' && totalOf(typed, metalPrices) >= threshold;
}

/** The first thing that the service would refuse, by its own code, before anybody is asked to pay. */
export function missingIn(
  typed: TypedPurchase,
  metalPrices: MetalPrices | null,
): { code: string; itemIndex?: number } | null {
  const { seller, rows, payoutMethod, payoutIban } = typed;
  if (!seller.sellerName.trim()) return { code: 'seller_name_required' };
  if (!seller.sellerStreet.trim() || !seller.sellerCity.trim()) return { code: 'seller_address_required' };
  for (const [itemIndex, row] of rows.entries()) {
    if (!row.description.trim()) return { code: 'item_description_required', itemIndex };
    if (gramsOf(row) <= 0) return { code: 'item_weight_invalid', itemIndex };
    if (itemFigures(row, metalPrices, payoutMethod).amount === null) return { code: 'item_amount_required', itemIndex };
  }
  if (totalOf(typed, metalPrices) <= 0) return { code: 'total_invalid' };
  const hasId = seller.sellerIdType && seller.sellerIdNumber.trim() && seller.idVerified;
  if (!hasId && isIdRequired(typed, metalPrices)) return { code: 'seller_id_required' };
  return payoutMethod === 'BANK' && !payoutIban.trim() ? { code: 'payout_iban_required' } : null;
}

/**
 * What the service gets of a row's amount: what was agreed, or what leaves the drawer where that is rounded. All else it knows by
 * the price of the day, which then stands on the slip. Null for a text that is no amount.
 */
function amountToSend(row: PurchaseFormRow, metalPrices: MetalPrices | null, payoutMethod: PayoutMethod) {
  if (row.amount.trim() && toCents(row.amount) === null) return { amountCents: null };
  const { amount: amountCents, computed } = itemFigures(row, metalPrices, payoutMethod);
  return amountCents !== null && (row.amount.trim() || amountCents !== computed) ? { amountCents } : {};
}

/** What goes to the service, which checks it. */
export function bookingBody(
  { seller, rows, payoutMethod, payoutIban, notes, signedOnPaper }: TypedPurchase,
  metalPrices: MetalPrices | null,
) {
  const { sellerBirthDate, sellerIdType, posContactId, ...person } = seller;
  return {
    ...person,
    ...(sellerBirthDate.trim() && { sellerBirthDate: sellerBirthDate.trim() }),
    ...(sellerIdType && { sellerIdType }),
    ...(posContactId && { posContactId }),
    items: rows.map((row) => ({
      description: row.description.trim(),
      metal: row.metal,
      fineness: finenessOf(row),
      grossGrams: gramsOf(row),
      ...amountToSend(row, metalPrices, payoutMethod),
      ...(row.stones.trim() && { stones: row.stones.trim() }),
    })),
    payoutMethod,
    ...(payoutMethod === 'BANK' && { payoutIban }),
    ...(notes.trim() && { notes: notes.trim() }),
    signedOnPaper,
  };
}
