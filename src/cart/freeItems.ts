import type { Promotion } from './promotion.ts';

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
