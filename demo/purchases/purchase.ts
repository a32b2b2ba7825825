import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';

export const METALS = { GOLD: 'Gold', SILVER: 'Silber', PLATINUM: 'Platin', PALLADIUM: 'Palladium' };
export type Metal = keyof typeof METALS;

/** In Rappen for a gram of fine metal. Nobody has asked for palladium yet. */
export type MetalPrices = Partial<Record<Metal, { pricePerGramCents: number }>>;

export const metalPrices: MetalPrices = {
  GOLD: { pricePerGramCents: 10420 },
  SILVER: { pricePerGramCents: 132 },
  PLATINUM: { pricePerGramCents: 4180 },
};

/** Whoever gets this much in cash has to show an identity document. */
export const ID_THRESHOLD_CENTS = 100_000;

export interface PurchaseItem {
  description: string;
  metal: Metal;
  /** Per mille. */
  fineness: number;
  grossGrams: number;
  fineGrams: number;
  /** Null where the amount was agreed. */
  pricePerGramCents: number | null;
  amountCents: number;
  stones: string | null;
}

/** Precious metal that the shop has bought from somebody. */
export interface Purchase {
  id: string;
  purchaseNumber: string;
  status: 'PAID' | 'CANCELLED';
  totalCents: number;
  currency: string;
  createdAt: string;
  createdByName: string;
  sellerName: string;
  sellerStreet: string;
  sellerPostalCode: string;
  sellerCity: string;
  sellerBirthDate: string | null;
  sellerIdType: string | null;
  sellerIdNumber: string | null;
  sellerIdIssuer: string | null;
  idVerified: boolean;
  posContactId: string | null;
  items: PurchaseItem[];
  payoutMethod: 'CASH' | 'BANK';
  payoutIban: string | null;
  notes: string | null;
  signedOnPaper: boolean;
  cancelReason: string | null;
}

export type SentItem = Partial<Omit<PurchaseItem, 'amountCents'>> & { amountCents?: number | null };

/** What an item is worth: what was agreed, else its fine metal at the price of the day. */
export function valueItem({ metalPrices }: Shop, sent: SentItem, itemIndex: number): PurchaseItem {
  const refuse = (error: string) => new Refusal(400, error, { itemIndex });
  const { description = '', metal, fineness = 0, grossGrams = 0, amountCents, stones = null } = sent;
  if (!description.trim()) throw refuse('item_description_required');
  if (!metal || !Object.hasOwn(METALS, metal)) throw refuse('item_metal_invalid');
  if (!Number.isInteger(fineness) || fineness < 1 || fineness > 999) throw refuse('item_fineness_invalid');
  if (!Number.isFinite(grossGrams) || grossGrams <= 0) throw refuse('item_weight_invalid');
  const fineGrams = Math.round(grossGrams * fineness) / 1000;
  const item = { description: description.trim(), metal, fineness, grossGrams, fineGrams, stones };
  if (amountCents !== undefined) {
    if (amountCents === null || !Number.isInteger(amountCents) || amountCents < 0) throw refuse('item_amount_invalid');
    return { ...item, pricePerGramCents: null, amountCents };
  }
  const { pricePerGramCents } = metalPrices[metal] ?? {};
  if (pricePerGramCents === undefined) throw refuse('item_amount_required');
  return { ...item, pricePerGramCents, amountCents: Math.round(fineGrams * pricePerGramCents) };
}
