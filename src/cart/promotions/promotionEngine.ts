import type { ItemDiscount } from '../lines/cartLine.ts';
import { itemDiscountOffCents } from '../lines/linePrices.ts';
import { applyFreeItemPromotionPass, isFreeItemPromotion } from './freeItems.ts';
import type { Promotion } from './promotion.ts';
import { promotionFulfillmentAllows, promotionMinOrderMet, promotionRuns } from './promotionConditions.ts';
import {
  type CartPromotionResult,
  type LinePromotionResult,
  NO_PROMOTION,
  orderGrossOf,
  type PromotionContext,
  type PromotionLineInput,
  positiveCents,
  positiveUnits,
  promotionCoversLine,
} from './promotionLines.ts';

/** A measured line has no units to bundle or to price anew. */
export const typeFitsLine = ({ discountType }: Promotion, { measured }: PromotionLineInput): boolean =>
  !measured || discountType === 'PERCENTAGE' || discountType === 'FIXED_AMOUNT';

/** The promotion as an item discount, before it is brought to 5 Rappen and held to the line. */
function plainItemDiscount(promotion: Promotion, unitCents: number, quantity: number): ItemDiscount | null {
  switch (promotion.discountType) {
    case 'PERCENTAGE':
      return { type: 'PERCENTAGE', value: promotion.discountValue };
    case 'FIXED_AMOUNT':
      return { type: 'FIXED', value: promotion.discountValue };
    case 'SPECIAL_PRICE':
      return { type: 'FIXED', value: (unitCents - positiveCents(promotion.specialPriceCents)) * quantity };
    case 'BUNDLE_X_FOR_Y': {
      const buy = positiveUnits(promotion.bundleBuy);
      const pay = positiveUnits(promotion.bundlePay);
      const bundles = buy >= 2 && pay >= 1 && pay < buy ? Math.trunc(quantity / buy) : 0;
      return { type: 'FIXED', value: bundles * (buy - pay) * unitCents };
    }
    case 'FREE_ITEM':
      return null;
  }
}

/** What the promotion takes off a line, in whole multiples of 5 Rappen and at most the line. */
export function lineDiscountCents(
  promotion: Promotion | null | undefined,
  unitCents: number,
  quantity: number,
): number {
  const unit = positiveCents(unitCents);
  const units = positiveUnits(quantity);
  return promotion ? itemDiscountOffCents(unit * units, plainItemDiscount(promotion, unit, units)) : 0;
}

/** The item discount that carries the promotion on a cart line; it takes off exactly `lineDiscountCents`. */
export function promotionToItemDiscount(
  promotion: Promotion | null | undefined,
  unitCents: number,
  quantity: number,
): ItemDiscount | null {
  const value = lineDiscountCents(promotion, unitCents, quantity);
  if (!promotion || !value) return null;
  const { discountType, discountValue } = promotion;
  if (discountType === 'PERCENTAGE') return { type: 'PERCENTAGE', value: discountValue };
  return { type: 'FIXED', value: discountType === 'FIXED_AMOUNT' ? discountValue : value };
}

/** The promotion that takes most off the line; among equals the first. */
export function bestPromotionForLine(
  promotions: readonly Promotion[],
  line: PromotionLineInput,
): { promotion: Promotion; discountCents: number } | null {
  let best: { promotion: Promotion; discountCents: number } | null = null;
  for (const promotion of promotions) {
    if (!typeFitsLine(promotion, line) || !promotionCoversLine(promotion, line)) continue;
    const discountCents = lineDiscountCents(promotion, line.unitCents, line.quantity);
    if (discountCents > (best?.discountCents ?? 0)) best = { promotion, discountCents };
  }
  return best;
}

/** Whether the promotion takes something off the line, a bundle also while units are missing to complete it. */
function promotionServesLine(promotion: Promotion, line: PromotionLineInput): boolean {
  const { discountType, bundleBuy } = promotion;
  const quantity = discountType === 'BUNDLE_X_FOR_Y' ? Math.max(line.quantity, bundleBuy ?? 0) : line.quantity;
  return (
    typeFitsLine(promotion, line) &&
    promotionCoversLine(promotion, line) &&
    lineDiscountCents(promotion, line.unitCents, quantity) > 0
  );
}

function evaluateLine(
  line: PromotionLineInput,
  applicable: readonly Promotion[],
  pending: readonly Promotion[],
  fulfillmentType: string | null,
  orderGrossCents: number,
): LinePromotionResult {
  if (!line.eligible) return NO_PROMOTION;
  const best = bestPromotionForLine(applicable, line);
  if (best) return { ...best, hint: null };

  const promotion = bestPromotionForLine(pending, line)?.promotion;
  if (promotion) {
    const hint = promotionFulfillmentAllows(promotion, fulfillmentType)
      ? {
          promotion,
          reason: 'min_order' as const,
          missingCents: Math.max(0, promotion.minOrderCents - orderGrossCents),
        }
      : { promotion, reason: 'fulfillment' as const, missingCents: 0 };
    return { ...NO_PROMOTION, hint };
  }
  const bundle = applicable.find(
    (candidate) => candidate.discountType === 'BUNDLE_X_FOR_Y' && promotionServesLine(candidate, line),
  );
  return bundle ? { ...NO_PROMOTION, hint: { promotion: bundle, reason: 'bundle', missingCents: 0 } } : NO_PROMOTION;
}

/** Decides for each line which promotion it takes, or which one it would take and what is missing for it. */
export function evaluateCart(
  promotions: readonly Promotion[],
  lines: readonly PromotionLineInput[],
  context: PromotionContext,
): CartPromotionResult {
  const { now, fulfillmentType, blocked } = context;
  const orderGrossCents = orderGrossOf(lines);
  const running = blocked
    ? []
    : promotions.filter((promotion) => !isFreeItemPromotion(promotion) && promotionRuns(promotion, now));
  const isApplicable = (promotion: Promotion) =>
    promotionFulfillmentAllows(promotion, fulfillmentType) && promotionMinOrderMet(promotion, orderGrossCents);
  const applicable = running.filter(isApplicable);
  const pending = running.filter((promotion) => !isApplicable(promotion));
  const regular = {
    orderGrossCents,
    lines: lines.map((line) => evaluateLine(line, applicable, pending, fulfillmentType, orderGrossCents)),
    freeItem: null,
  };
  return applyFreeItemPromotionPass(promotions.filter(isFreeItemPromotion), lines, context, regular);
}

/** Whether some promotion could apply to the line now or with more in the cart. */
export const promotionInReachForLine = (
  promotions: readonly Promotion[],
  line: PromotionLineInput,
  { now, fulfillmentType, blocked }: PromotionContext,
): boolean =>
  !blocked &&
  promotions.some(
    (promotion) =>
      promotionRuns(promotion, now) &&
      promotionFulfillmentAllows(promotion, fulfillmentType) &&
      promotionServesLine(promotion, line),
  );
