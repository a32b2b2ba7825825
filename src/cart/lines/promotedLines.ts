import { messageOf } from '../../platform/errorMessage.ts';
import { isCatalogueProductId, isVoucherSaleLine } from '../../shop/products/catalogue.ts';
import type { Promotion } from '../promotions/promotion.ts';
import { evaluateCart, promotionToItemDiscount } from '../promotions/promotionEngine.ts';
import {
  type CartPromotionResult,
  type LinePromotionResult,
  NO_PROMOTION,
  orderGrossOf,
  type PromotionContext,
  type PromotionHint,
  type PromotionLineInput,
} from '../promotions/promotionLines.ts';
import { sameFields } from '../sameFields.ts';
import type { CartLine, FreeItemMarker, TicketPromotionMarker } from './cartLine.ts';
import { calculateItemLineBaseCents, isMeasuredLine, itemDiscountOffCents, unitBaseCents } from './linePrices.ts';

/*
 * Which lines take part in promotions, how the engine sees them, and how its answer is written on them. A line keeps
 * its record as long as nothing on it changes, so that nothing is drawn again.
 */

/** What a promotion leaves on a line, taken away. */
export const WITHOUT_PROMOTION = {
  itemDiscount: undefined,
  promotionId: undefined,
  promotionName: undefined,
  promotionRule: undefined,
} satisfies Partial<CartLine>;

/** Goods of the catalogue at their own price, which nobody reduced by hand. */
const isOpenToPromotions = (line: CartLine): boolean =>
  isCatalogueProductId(line.product?.id) &&
  !line.overrideUnitCents &&
  !line.customerPrice &&
  (!line.itemDiscount || !!line.promotionId);

/** Whether a line may take a promotion as its item discount. */
export const isPromoCandidate = (line: CartLine): boolean => line.promoEligible === true && isOpenToPromotions(line);

/** Whether units of a line may be given free. */
export const isFreeItemPromoCandidate = (line: CartLine): boolean =>
  (line.promoEligible === true || (line.orderedPieces !== undefined && !line.promotionId)) &&
  isOpenToPromotions(line) &&
  !isMeasuredLine(line) &&
  !line.storedDeduction;

/** Whether a line of a saved ticket may take a promotion beside its stored price. */
export const isTicketPromoCandidate = (line: CartLine): boolean =>
  line.orderedPieces !== undefined &&
  line.ticketPromoEligible === true &&
  isOpenToPromotions(line) &&
  !line.promotionId &&
  !line.storedDeduction &&
  !isMeasuredLine(line);

export const takesPartInPromotions = (line: CartLine): boolean =>
  isPromoCandidate(line) || isFreeItemPromoCandidate(line) || isTicketPromoCandidate(line);

/** The line without free items and without ticket promotion. */
export const withoutFreeItemPromo = (line: CartLine): CartLine =>
  line.freeItemPromo || line.ticketPromo ? { ...line, freeItemPromo: undefined, ticketPromo: undefined } : line;

function promoLineInput(line: CartLine): PromotionLineInput {
  const { product } = line;
  const baseCents = calculateItemLineBaseCents(line);
  const eligible = isPromoCandidate(line) || isTicketPromoCandidate(line);
  let countsCents = eligible ? baseCents : baseCents - itemDiscountOffCents(baseCents, line.itemDiscount);
  if (isVoucherSaleLine(product?.id)) countsCents = 0;
  const measured = isMeasuredLine(line);
  return {
    productId: product?.id ?? null,
    categoryId: product?.categoryId ?? null,
    unitCents: unitBaseCents(line),
    quantity: measured ? 1 : line.quantity,
    ...(measured && { measured }),
    eligible,
    countsCents,
    ...(isFreeItemPromoCandidate(line) && { freeItemCandidate: true }),
  };
}

/** The lines as the engine sees them: free items and ticket promotions of the last evaluation play no part. */
export const promoLineInputs = (lines: readonly CartLine[]): PromotionLineInput[] => lines.map(promoLineInput);

export const samePromotion = (one: Promotion | null | undefined, other: Promotion | null | undefined): boolean =>
  sameFields(one, other, [
    'id',
    'name',
    'discountType',
    'discountValue',
    'specialPriceCents',
    'bundleBuy',
    'bundlePay',
  ]);

const sameHint = (one: PromotionHint | undefined, other: PromotionHint | undefined): boolean =>
  sameFields(one, other, ['reason', 'missingCents']) &&
  samePromotion(one?.promotion, other?.promotion) &&
  (one?.promotion.minOrderCents ?? 0) === (other?.promotion.minOrderCents ?? 0);

const sameShare = (
  one: FreeItemMarker | TicketPromotionMarker | undefined,
  other: FreeItemMarker | TicketPromotionMarker | undefined,
): boolean =>
  sameFields(one as FreeItemMarker | undefined, other as FreeItemMarker | undefined, [
    'promotionId',
    'promotionName',
    'freeQuantity',
    'discountCents',
  ]);

const carriesSame = (line: CartLine, next: CartLine): boolean =>
  sameShare(line.freeItemPromo, next.freeItemPromo) &&
  sameShare(line.ticketPromo, next.ticketPromo) &&
  sameFields(line.itemDiscount, next.itemDiscount, ['type', 'value']) &&
  line.promotionId === next.promotionId &&
  (line.promotionName || '') === (next.promotionName || '') &&
  samePromotion(line.promotionRule, next.promotionRule) &&
  sameHint(line.promotionHint, next.promotionHint);

function freeItemMarker({ freeItem }: LinePromotionResult): FreeItemMarker | undefined {
  if (!freeItem || !(freeItem.discountCents > 0 && freeItem.freeQuantity > 0)) return undefined;
  const { promotion, freeQuantity, discountCents } = freeItem;
  return { promotionId: promotion.id, promotionName: promotion.name || null, freeQuantity, discountCents };
}

/** The line with what the engine found for it; the same record when it carries just that. */
function applyResult(line: CartLine, input: PromotionLineInput, result: LinePromotionResult): CartLine {
  const freeItemPromo = freeItemMarker(result);
  const next: CartLine = { ...line, freeItemPromo, ticketPromo: undefined };
  if (input.eligible) {
    const { promotion } = result;
    const itemDiscount = promotionToItemDiscount(promotion, input.unitCents, input.quantity) ?? undefined;
    const applied = itemDiscount && promotion ? promotion : undefined;
    if (isTicketPromoCandidate(line)) {
      const discountCents = itemDiscountOffCents(calculateItemLineBaseCents(line), itemDiscount);
      if (applied && discountCents > 0)
        next.ticketPromo = { promotionId: applied.id, promotionName: applied.name || null, discountCents };
    } else {
      next.itemDiscount = itemDiscount;
      next.promotionId = applied?.id;
      next.promotionName = applied?.name || undefined;
      next.promotionRule = applied;
    }
    next.promotionHint = applied || freeItemPromo ? undefined : (result.hint ?? undefined);
  }
  return carriesSame(line, next) ? line : next;
}

function evaluate(
  promotions: readonly Promotion[],
  inputs: PromotionLineInput[],
  context: PromotionContext,
): CartPromotionResult {
  try {
    return evaluateCart(promotions, inputs, context);
  } catch (error) {
    console.warn('[Aktionen] Auswertung fehlgeschlagen — Zeilen ohne Aktion:', messageOf(error));
    return { orderGrossCents: orderGrossOf(inputs), lines: inputs.map(() => NO_PROMOTION), freeItem: null };
  }
}

export interface AppliedPromotions {
  /** The same list when nothing changed. */
  items: CartLine[];
  inputs: PromotionLineInput[];
  result: CartPromotionResult;
  changed: boolean;
}

/** Asks the engine for the promotions of a cart and writes them on its lines. */
export function applyCartPromotions(
  lines: CartLine[],
  promotions: readonly Promotion[],
  context: PromotionContext,
): AppliedPromotions {
  const inputs = promoLineInputs(lines);
  const result = evaluate(promotions, inputs, context);
  const items = lines.map((line, index) => {
    const input = inputs[index];
    return input ? applyResult(line, input, result.lines[index] ?? NO_PROMOTION) : line;
  });
  const changed = items.some((line, index) => line !== lines[index]);
  return { items: changed ? items : lines, inputs, result, changed };
}
