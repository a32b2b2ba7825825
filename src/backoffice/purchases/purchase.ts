import { formatPrintDate, PAPER_LOCALE } from '../../i18n/printLocale.ts';
import { amountOf, CURRENCY, formatFrancs, roundChf5 } from '../../money.ts';
import { fieldsOf, listIn, recordsOf, textOf } from '../../platform/outsideData.ts';

/** In the order in which the register lists and saves them. */
export const METALS = ['GOLD', 'SILVER', 'PLATINUM', 'PALLADIUM'] as const;
export type Metal = (typeof METALS)[number];
export const metalKey = (metal: string): string => `purchase_metal_${metal.toLowerCase()}`;

export const ID_TYPES = ['ID_CARD', 'PASSPORT', 'DRIVER_LICENSE', 'RESIDENCE_PERMIT'] as const;
export type IdType = (typeof ID_TYPES)[number];
export const idTypeKey = (type: string): string => `purchase_idtype_${type.toLowerCase()}`;

export type PayoutMethod = 'CASH' | 'BANK';
export const payoutKey = (method: string): string =>
  method === 'CASH' ? 'purchase_payout_cash' : 'purchase_payout_bank';

/** What the shop pays, and who may buy. */
export interface MetalPrices {
  /** For a gram of fine metal; a metal that is not in it has no price. */
  prices: Partial<Record<Metal, { pricePerGramCents: number }>>;
  currency: string;
  canSetPrice: boolean;
  canPurchase: boolean;
  /** From this much cash on, the seller's identity document is needed. */
  idThresholdCents: number | null;
}

export interface PurchaseItem {
  description: string;
  metal: string;
  /** Per mille. */
  fineness: number;
  grossGrams: number;
  fineGrams: number;
  /** Null where the amount was agreed. */
  pricePerGramCents: number | null;
  amountCents: number;
  stones: string;
}

/** Precious metal that was bought from somebody, as the service keeps it. What is not known is empty. */
export interface Purchase {
  id: string;
  purchaseNumber: string;
  /** "PAID" or "CANCELLED". */
  status: string;
  totalCents: number;
  currency: string;
  createdAt: string;
  createdByName: string;
  sellerName: string;
  sellerStreet: string;
  sellerPostalCode: string;
  sellerCity: string;
  sellerBirthDate: string;
  sellerIdType: string;
  sellerIdNumber: string;
  sellerIdIssuer: string;
  idVerified: boolean;
  items: PurchaseItem[];
  payoutMethod: string;
  payoutIban: string;
  notes: string;
  cancelReason: string;
  /** Only in the answer to a booking. */
  openDrawer: boolean;
}

const priceOf = (value: unknown): number | null => (typeof value === 'number' && Number.isFinite(value) ? value : null);

export function readMetalPrices(answer: unknown): MetalPrices {
  const { prices, currency, canSetPrice, canPurchase, idThresholdCents } = fieldsOf(answer);
  const known = METALS.flatMap((metal) => {
    const pricePerGramCents = priceOf(fieldsOf(fieldsOf(prices)[metal]).pricePerGramCents);
    return pricePerGramCents === null ? [] : [[metal, { pricePerGramCents }]];
  });
  return {
    prices: Object.fromEntries(known),
    currency: textOf(currency) || CURRENCY,
    canSetPrice: canSetPrice === true,
    canPurchase: canPurchase === true,
    idThresholdCents: priceOf(idThresholdCents),
  };
}

export function readPurchase(answer: unknown): Purchase {
  const record = fieldsOf(answer);
  const text = (name: keyof Purchase): string => textOf(record[name]);
  return {
    id: text('id'),
    purchaseNumber: text('purchaseNumber'),
    status: text('status'),
    totalCents: amountOf(record.totalCents),
    currency: text('currency'),
    createdAt: text('createdAt'),
    createdByName: text('createdByName'),
    sellerName: text('sellerName'),
    sellerStreet: text('sellerStreet'),
    sellerPostalCode: text('sellerPostalCode'),
    sellerCity: text('sellerCity'),
    sellerBirthDate: text('sellerBirthDate'),
    sellerIdType: text('sellerIdType'),
    sellerIdNumber: text('sellerIdNumber'),
    sellerIdIssuer: text('sellerIdIssuer'),
    idVerified: record.idVerified === true,
    items: recordsOf(record.items).map((item) => ({
      description: textOf(item.description),
      metal: textOf(item.metal),
      fineness: amountOf(item.fineness),
      grossGrams: amountOf(item.grossGrams),
      fineGrams: amountOf(item.fineGrams),
      pricePerGramCents: priceOf(item.pricePerGramCents),
      amountCents: amountOf(item.amountCents),
      stones: textOf(item.stones),
    })),
    payoutMethod: text('payoutMethod'),
    payoutIban: text('payoutIban'),
    notes: text('notes'),
    cancelReason: text('cancelReason'),
    openDrawer: record.openDrawer === true,
  };
}

/** Nobody could open or cancel one without an id. */
export const readPurchases = (answer: unknown): Purchase[] =>
  (listIn(answer) ?? []).map(readPurchase).filter(({ id }) => id);

/** For a gram of fine metal. Cash is rounded, and the service takes a rounded amount for an agreed one. */
export function pricePaid(
  { metal, fineGrams, pricePerGramCents, amountCents }: PurchaseItem,
  metalPrices: MetalPrices | null,
): number | null {
  const price = metalPrices?.prices[metal as Metal]?.pricePerGramCents ?? null;
  const isRounded = price !== null && roundChf5(Math.round(fineGrams * price)) === amountCents;
  return pricePerGramCents ?? (isRounded ? price : null);
}

/** "CHF 412.18", to the Rappen. */
export const moneyText = (cents: number, currency: string): string => `${currency} ${formatFrancs(cents)}`;

/** "52.34 CHF/g". */
export const rateText = (cents: number, currency: string): string => `${formatFrancs(cents)} ${currency}/g`;

/** The day on which it was bought; empty when nobody knows. */
export function dayOf({ createdAt }: Purchase): string {
  const time = new Date(createdAt);
  return Number.isNaN(time.getTime()) ? '' : formatPrintDate(time, PAPER_LOCALE);
}

/** "Seestrasse 9, 8640 Rapperswil-Jona", as far as it is known. */
export const sellerAddressOf = ({ sellerStreet, sellerPostalCode, sellerCity }: Purchase): string =>
  [sellerStreet, [sellerPostalCode, sellerCity].filter(Boolean).join(' ')].filter(Boolean).join(', ');
