import { roundChf5 } from '../../money.ts';
import { FREE_ITEM_MAX_QUANTITY, type Promotion } from './promotion.ts';
import { promotionFulfillmentAllows, promotionRuns } from './promotionConditions.ts';
import {
  type CartPromotionResult,
  type FreeItemPromoInfo,
  NO_PROMOTION,
  orderGrossOf,
  type PromotionContext,
  type PromotionLineInput,
  positiveCents,
  positiveUnits,
  promotionCoversLine,
} from './promotionLines.ts';

interface Candidate {
  /** Position of the line in the cart. */
  position: number;
  unitCents: number;
  quantity: number;
  amountCents: number;
}

export interface FreeItemBasis {
  minOrderCents: number;
  /** The number of items offered. */
  maxFree: number;
  /** The order value, free items included. */
  goodsCents: number;
  /** Cheapest first. */
  candidates: Candidate[];
}

export interface FreeItemPlan {
  promotion: Promotion;
  /** What it saves beyond the regular promotions that it displaces. */
  gainCents: number;
  lines: { position: number; freeQuantity: number; discountCents: number }[];
}

export const isFreeItemPromotion = (promotion: Promotion | null | undefined): boolean =>
  promotion?.discountType === 'FREE_ITEM';

export const freeItemPromotionBlocked = ({ blocked, freeItemBlocked }: PromotionContext): boolean =>
  freeItemBlocked ?? blocked;

/** Whether it holds now for this fulfilment type, whatever the order value. */
export const freeItemPromotionRunning = (
  promotion: Promotion,
  { now, fulfillmentType }: Pick<PromotionContext, 'now' | 'fulfillmentType'>,
): boolean =>
  isFreeItemPromotion(promotion) &&
  promotionRuns(promotion, now) &&
  promotionFulfillmentAllows(promotion, fulfillmentType);

/** The number of items that a free-item promotion offers. */
export const offeredQuantity = ({ discountValue }: Pick<Promotion, 'discountValue'>): number =>
  Math.min(positiveUnits(discountValue), FREE_ITEM_MAX_QUANTITY);

/** Whether the line may be made free by this promotion. */
export const isFreeItemCandidate = (promotion: Promotion, line: PromotionLineInput): boolean =>
  !!line.freeItemCandidate && promotionCoversLine(promotion, line);

/** What a promotion has to work with in this cart; null when it cannot give anything. */
export function freeItemBasis(promotion: Promotion, lines: readonly PromotionLineInput[]): FreeItemBasis | null {
  const minOrderCents = Math.trunc(promotion.minOrderCents);
  const maxFree = offeredQuantity(promotion);
  if (!isFreeItemPromotion(promotion) || promotion.scope !== 'PRODUCT' || !(minOrderCents > 0) || maxFree < 1)
    return null;
  const candidates = lines
    .flatMap((line, position) => {
      if (!isFreeItemCandidate(promotion, line)) return [];
      const unitCents = positiveCents(line.unitCents);
      const quantity = positiveUnits(line.quantity);
      return [{ position, unitCents, quantity, amountCents: unitCents * quantity }];
    })
    .filter(({ amountCents }) => amountCents > 0)
    .sort((a, b) => a.unitCents - b.unitCents);
  return { minOrderCents, maxFree, goodsCents: orderGrossOf(lines), candidates };
}

/** Gives items free, cheapest first, as long as what is still paid reaches the minimum. */
export function planFreeItemPromotion(
  promotion: Promotion,
  lines: readonly PromotionLineInput[],
  regularDiscounts: ReadonlyMap<number, number> = new Map(),
): FreeItemPlan | null {
  const basis = freeItemBasis(promotion, lines);
  if (!basis) return null;
  const plan: FreeItemPlan = { promotion, gainCents: 0, lines: [] };
  let left = basis.maxFree;
  let roomCents = basis.goodsCents - basis.minOrderCents;
  for (const { position, unitCents, quantity, amountCents } of basis.candidates) {
    const freeQuantity = Math.min(left, quantity, Math.trunc(roomCents / unitCents));
    if (freeQuantity <= 0) break;
    left -= freeQuantity;
    roomCents -= freeQuantity * unitCents;
    const discountCents = Math.min(roundChf5(freeQuantity * unitCents), amountCents);
    const gainCents = discountCents - (regularDiscounts.get(position) ?? 0);
    // A line that keeps its regular promotion has used up its free units all the same.
    if (gainCents <= 0) continue;
    plan.lines.push({ position, freeQuantity, discountCents });
    plan.gainCents += gainCents;
  }
  return plan.gainCents > 0 ? plan : null;
}

/** Orders promotions of equal value: the older one first, one without date last, then by id. */
export function olderPromotionFirst(a: Promotion, b: Promotion): number {
  const createdA = a.createdAt ?? '~';
  const createdB = b.createdAt ?? '~';
  if (createdA !== createdB) return createdA < createdB ? -1 : 1;
  return a.id < b.id ? -1 : 1;
}

function freeItemStatus(
  promotion: Promotion,
  lines: readonly PromotionLineInput[],
  grantedQuantity: number,
): FreeItemPromoInfo | null {
  const basis = freeItemBasis(promotion, lines);
  if (!basis) return null;
  const { minOrderCents, maxFree, goodsCents, candidates } = basis;
  let left = maxFree;
  let restCents = goodsCents;
  for (const { unitCents, quantity } of candidates) {
    const units = Math.min(left, quantity);
    left -= units;
    restCents -= units * unitCents;
  }
  return {
    promotion,
    minOrderCents,
    freeQuantity: maxFree,
    restCents,
    missingCents: Math.max(0, minOrderCents - restCents),
    grantedQuantity,
    productInCart: lines.some((line) => line.quantity >= 1 && promotionCoversLine(promotion, line)),
  };
}

function concernsMore(a: FreeItemPromoInfo, b: FreeItemPromoInfo): boolean {
  const aGranted = a.grantedQuantity > 0;
  if (aGranted !== b.grantedQuantity > 0) return aGranted;
  if (a.missingCents !== b.missingCents) return a.missingCents < b.missingCents;
  return olderPromotionFirst(a.promotion, b.promotion) < 0;
}

/** Where the cart stands with the running free-item promotions: the one granted, else the nearest. */
export function describeFreeItemPromotion(
  running: readonly Promotion[],
  lines: readonly PromotionLineInput[],
  result: Pick<CartPromotionResult, 'lines'>,
): FreeItemPromoInfo | null {
  const granted = new Map<string, number>();
  for (const { freeItem } of result.lines) {
    if (freeItem) granted.set(freeItem.promotion.id, (granted.get(freeItem.promotion.id) ?? 0) + freeItem.freeQuantity);
  }
  let chosen: FreeItemPromoInfo | null = null;
  for (const promotion of running) {
    const status = freeItemStatus(promotion, lines, granted.get(promotion.id) ?? 0);
    if (status && (!chosen || concernsMore(status, chosen))) chosen = status;
  }
  return chosen;
}

function isBetterPlan(plan: FreeItemPlan, best: FreeItemPlan): boolean {
  if (plan.gainCents !== best.gainCents) return plan.gainCents > best.gainCents;
  return olderPromotionFirst(plan.promotion, best.promotion) < 0;
}

/** Lays the free-item promotion that saves most over the result of the regular promotions. */
export function applyFreeItemPromotionPass(
  promotions: readonly Promotion[],
  lines: readonly PromotionLineInput[],
  context: PromotionContext,
  regular: CartPromotionResult,
): CartPromotionResult {
  const running = freeItemPromotionBlocked(context)
    ? []
    : promotions.filter((promotion) => freeItemPromotionRunning(promotion, context));
  if (!running.length) return { ...regular, freeItem: null };

  const regularDiscounts = new Map(regular.lines.map(({ discountCents }, position) => [position, discountCents]));
  let best: FreeItemPlan | null = null;
  for (const promotion of running) {
    if (promotion.minOrderCents > regular.orderGrossCents) continue;
    const plan = planFreeItemPromotion(promotion, lines, regularDiscounts);
    if (plan && (!best || isBetterPlan(plan, best))) best = plan;
  }
  const results = [...regular.lines];
  for (const { position, freeQuantity, discountCents } of best?.lines ?? []) {
    results[position] = {
      ...NO_PROMOTION,
      freeItem: { promotion: (best as FreeItemPlan).promotion, freeQuantity, discountCents },
    };
  }
  const freeItem = describeFreeItemPromotion(running, lines, { lines: results });
  return { ...regular, lines: results, freeItem };
}
