import { describeFreeItemPromotion, freeItemPromotionBlocked, isFreeItemCandidate } from './freeItems.ts';
import type { Promotion } from './promotion.ts';
import { promotionFulfillmentAllows, promotionMinOrderMet, promotionRuns } from './promotionConditions.ts';

import {
  type CartPromotionResult,
  type PromotionContext,
  type PromotionLineInput,
  promotionCoversLine,
} from './promotionLines.ts';

type Promotions = ReadonlyMap<string, Promotion>;

/** The promotions of one evaluation by id, for comparison with the next. */
export interface PromotionSnapshot {
  applied: Promotions;
  hinted: Promotions;
}

export type LostReason = 'blocked' | 'stale' | 'expired' | 'fulfillment' | 'min_order';

export type PromotionEvent =
  | { kind: 'gained'; promotion: Promotion }
  | {
      kind: 'lost';
      promotion: Promotion;
      reason: LostReason;
      /** For a free item that the order value no longer carries. */
      missingCents?: number;
    };

const byId = (promotions: (Promotion | null | undefined)[]): Promotions =>
  new Map(promotions.filter((promotion) => !!promotion).map((promotion) => [promotion.id, promotion]));

/** The regular promotions of an evaluation. */
export const snapshotOf = ({ lines }: CartPromotionResult): PromotionSnapshot => ({
  applied: byId(lines.map(({ promotion }) => promotion)),
  hinted: byId(lines.map(({ hint }) => hint?.promotion)),
});

/** The free-item promotions of an evaluation. */
export const freeItemSnapshotOf = ({ lines, freeItem }: CartPromotionResult): PromotionSnapshot => ({
  applied: byId(lines.map((line) => line.freeItem?.promotion)),
  hinted: byId([freeItem?.grantedQuantity === 0 ? freeItem.promotion : null]),
});

type Loss = { reason: LostReason; missingCents?: number };

/** What was lost, then what was gained, between two evaluations. */
function compareSnapshots(
  previous: PromotionSnapshot | null,
  current: PromotionSnapshot,
  promotions: readonly Promotion[],
  context: PromotionContext,
  blocked: boolean,
  /** Whether a line could still take the promotion. */
  isConcerned: (before: Promotion) => boolean,
  orderLoss: (promotion: Promotion) => Loss | null,
): PromotionEvent[] {
  if (!previous) return [];
  const findLoss = (promotion: Promotion | undefined): Loss | null => {
    if (blocked) return { reason: 'blocked' };
    if (context.stale) return { reason: 'stale' };
    if (!promotion || !promotionRuns(promotion, context.now)) return { reason: 'expired' };
    if (!promotionFulfillmentAllows(promotion, context.fulfillmentType)) return { reason: 'fulfillment' };
    return orderLoss(promotion);
  };
  const lost = [...previous.applied.values()]
    .filter((before) => !current.applied.has(before.id) && isConcerned(before))
    .flatMap((before): PromotionEvent[] => {
      const listed = promotions.find(({ id }) => id === before.id);
      const loss = findLoss(listed);
      return loss ? [{ kind: 'lost', promotion: listed ?? before, ...loss }] : [];
    });
  const gained = [...current.applied.values()]
    .filter(({ id }) => !previous.applied.has(id) && previous.hinted.has(id))
    .map((promotion): PromotionEvent => ({ kind: 'gained', promotion }));
  return [...lost, ...gained];
}

/** What changed for the regular promotions and deserves a word to the cashier. */
export const promotionEvents = (
  previous: PromotionSnapshot | null,
  promotions: readonly Promotion[],
  lines: readonly PromotionLineInput[],
  context: PromotionContext,
  result: CartPromotionResult,
): PromotionEvent[] =>
  compareSnapshots(
    previous,
    snapshotOf(result),
    promotions,
    context,
    context.blocked,
    (before) => lines.some((line) => line.eligible && promotionCoversLine(before, line)),
    (promotion) => (promotionMinOrderMet(promotion, result.orderGrossCents) ? null : { reason: 'min_order' }),
  );

/** The same for the free-item promotions. */
export const freeItemPromotionEvents = (
  previous: PromotionSnapshot | null,
  promotions: readonly Promotion[],
  lines: readonly PromotionLineInput[],
  context: PromotionContext,
  result: CartPromotionResult,
): PromotionEvent[] =>
  compareSnapshots(
    previous,
    freeItemSnapshotOf(result),
    promotions,
    context,
    freeItemPromotionBlocked(context),
    (before) => lines.some((line) => isFreeItemCandidate(before, line)),
    (promotion) => {
      const missingCents = describeFreeItemPromotion([promotion], lines, result)?.missingCents;
      return missingCents ? { reason: 'min_order', missingCents } : null;
    },
  );
