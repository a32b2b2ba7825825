import { wholeCents } from '../../money.ts';
import type { Promotion } from './promotion.ts';

/** A cart line as promotions see it. */
export interface PromotionLineInput {
  productId: string | null;
  categoryId: string | null;
  /** One unit before discounts; of a measured line the whole measured quantity. */
  unitCents: number;
  /** 1 for a measured line. */
  quantity: number;
  measured?: boolean;
  /** May take a regular promotion. */
  eligible: boolean;
  /** What the line adds to the order value. */
  countsCents: number;
  /** May be made free by a free-item promotion. */
  freeItemCandidate?: boolean;
}

export interface PromotionContext {
  /** From `promotionClock`. */
  now: number;
  fulfillmentType: string | null;
  /** Regular promotions are off, since the cart has a discount or voucher. */
  blocked: boolean;
  /** Free items are off; when absent, `blocked` decides. */
  freeItemBlocked?: boolean;
  /** The list of promotions is out of date. */
  stale?: boolean;
}

/** A promotion that does not apply to a line yet. */
export interface PromotionHint {
  promotion: Promotion;
  reason: 'min_order' | 'fulfillment' | 'bundle';
  /** The order value still missing, else 0. */
  missingCents: number;
}

/** Makes units of a line free; the line then has no regular promotion and no hint. */
export interface FreeItemGrant {
  promotion: Promotion;
  freeQuantity: number;
  discountCents: number;
}

/** Where the cart stands with the free-item promotion that concerns it most. */
export interface FreeItemPromoInfo {
  promotion: Promotion;
  minOrderCents: number;
  /** The number of items offered. */
  freeQuantity: number;
  /** The order value without the items offered. */
  restCents: number;
  /** What the rest lacks to the minimum. */
  missingCents: number;
  grantedQuantity: number;
  /** Some line holds one of the promotion's products. */
  productInCart: boolean;
}

export interface LinePromotionResult {
  promotion: Promotion | null;
  discountCents: number;
  hint: PromotionHint | null;
  /** Only on lines that a free-item promotion makes free; they carry nothing else. */
  freeItem?: FreeItemGrant;
}

export interface CartPromotionResult {
  orderGrossCents: number;
  /** One for each line, in cart order. */
  lines: LinePromotionResult[];
  freeItem: FreeItemPromoInfo | null;
}

export const NO_PROMOTION: LinePromotionResult = { promotion: null, discountCents: 0, hint: null };

/** Whole Rappen; 0 for what is negative or no number. */
export const positiveCents = (cents: unknown): number => Math.max(0, wholeCents(cents));

/** Whole units; 0 for what is negative or no number. */
export const positiveUnits = (quantity: number | null | undefined): number =>
  Number(quantity) > 0 ? Math.trunc(Number(quantity)) : 0;

/** The value that counts towards minimum orders. */
export const orderGrossOf = (lines: readonly PromotionLineInput[]): number =>
  lines.reduce((sum, { countsCents }) => sum + positiveCents(countsCents), 0);

/** The ids in each promotion's scope, to be found at once: every cart change asks for every line and promotion. */
const scopes = new WeakMap<Promotion, ReadonlySet<string>>();

function scopeOf(promotion: Promotion): ReadonlySet<string> {
  let scope = scopes.get(promotion);
  if (!scope) {
    scope = new Set(promotion.scope === 'PRODUCT' ? promotion.productIds : promotion.categoryIds);
    scopes.set(promotion, scope);
  }
  return scope;
}

/** Whether the line lies in the promotion's scope. */
export function promotionCoversLine(promotion: Promotion, { productId, categoryId }: PromotionLineInput): boolean {
  if (promotion.scope === 'ALL') return true;
  const id = promotion.scope === 'PRODUCT' ? productId : categoryId;
  return !!id && scopeOf(promotion).has(id);
}
