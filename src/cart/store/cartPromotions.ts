import type { Translate } from '../../i18n/languageStore.ts';
import { wholeCents } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { isVoucherSaleLine } from '../../shop/products/catalogue.ts';
import type { CartLine } from '../lines/cartLine.ts';
import { applyCustomerPriceToLine } from '../lines/customerPricedLines.ts';
import {
  applyCartPromotions,
  isFreeItemPromoCandidate,
  isPromoCandidate,
  isTicketPromoCandidate,
  promoLineInputs,
  WITHOUT_PROMOTION,
} from '../lines/promotedLines.ts';
import { freeItemPromotionRunning, isFreeItemPromotion } from '../promotions/freeItems.ts';
import {
  freeItemPromoGrantedLabel,
  freeItemPromoHintText,
  freeItemPromoReceiptText,
} from '../promotions/freeItemTexts.ts';
import { PROMOTIONS_STALE_MS, type Promotion } from '../promotions/promotion.ts';
import { promotionClock } from '../promotions/promotionClock.ts';
import { promotionInReachForLine } from '../promotions/promotionEngine.ts';
import type { PromotionContext } from '../promotions/promotionLines.ts';
import { usePromotionsStore } from '../promotions/promotionsStore.ts';
import { promotionNameOr } from '../promotions/promotionTexts.ts';
import type { CartAccess, PromotionActions } from './cartActions.ts';
import { type CartState, cartHolds, keepsLoadedPrices } from './cartState.ts';
import { discountCents } from './cartTotals.ts';
import { activeCustomerPriceList } from './discountBase.ts';

export interface PromotionEnvironment {
  list: Promotion[];
  ctx: PromotionContext;
}

/** The promotions that count for a cart now, and what the engine has to know about it. */
export function promotionEnvironment(cart: CartState): PromotionEnvironment {
  const { promotions, loadedAt } = usePromotionsStore.getState();
  const now = promotionClock.now();
  const stale = !loadedAt || now - loadedAt > PROMOTIONS_STALE_MS;
  const { voucherCode, fulfillmentType, items } = cart;
  // That of a ticket goes with the goods for which it was given.
  const isDiscounted = discountCents(cart) > 0;
  return {
    list: stale ? [] : promotions,
    ctx: {
      now,
      fulfillmentType,
      blocked: isDiscounted || !!voucherCode,
      // A voucher goes with free items, a discount given by hand does not.
      freeItemBlocked: (isDiscounted && !voucherCode) || items.some(({ product }) => isVoucherSaleLine(product.id)),
      stale,
    },
  };
}

/** The line as one that takes promotions and has none yet. */
const openLine = (line: CartLine): CartLine => ({ ...line, ...WITHOUT_PROMOTION, promoEligible: true });

/**
 * Whether the units of a new line may join an equal line that takes no promotion. They start a line of their own as
 * soon as some promotion could apply to them.
 */
export function newQuantityJoinsPlainLine(cart: CartState, line: CartLine): boolean {
  try {
    if (line.customerPrice || cartHolds(cart, 'part')) return true;
    const { list, ctx } = promotionEnvironment(cart);
    const [input] = list.length ? promoLineInputs([openLine(line)]) : [];
    return !input || !promotionInReachForLine(list, input, ctx);
  } catch (error) {
    console.warn(
      '[Aktionen] Prüfung «Aktion in Reichweite» fehlgeschlagen — Menge geht in der Bon-Zeile auf:',
      messageOf(error),
    );
    return true;
  }
}

/** What the cart panel says about free items, or null. */
export function freeItemPromoCartHint(cart: CartState, t: Translate): string | null {
  const { items, freeItemPromoInfo } = cart;
  if (cartHolds(cart, 'part')) return freeItemSplitHint(cart, t);
  if (!freeItemPromoInfo) return null;
  const grantedLabel = freeItemPromoGrantedLabel(
    items
      .filter(({ freeItemPromo }) => freeItemPromo?.promotionId === freeItemPromoInfo.promotion.id)
      .map(({ product, freeItemPromo }) => ({ name: product.name, freeQuantity: freeItemPromo?.freeQuantity })),
  );
  const nameOf = (productId: string) => items.find(({ product }) => product.id === productId)?.product.name;
  return freeItemPromoHintText(freeItemPromoInfo, { nameOf, grantedLabel }, t);
}

/** On a part of a split bill nothing is free, even where the whole bill would have been given something. */
function freeItemSplitHint({ items, fulfillmentType }: CartState, t: Translate): string | null {
  const now = promotionClock.now();
  const promotion = usePromotionsStore
    .getState()
    .promotions.find(
      (candidate) =>
        items.some(({ product }) => candidate.productIds.includes(product.id)) &&
        freeItemPromotionRunning(candidate, { now, fulfillmentType }),
    );
  return promotion ? t('promotion_free_not_on_split', { name: promotionNameOr(promotion.name, t) }) : null;
}

/** The fields with which a line is booked that has free items or a ticket promotion. */
export function freeItemPromoOrderFields(
  line: CartLine,
  unitPriceCents: number,
  optionsText: string | null | undefined,
  t: Translate,
): { promotionId?: string; promotionName?: string; unitPriceCents?: number; optionsText?: string | null } {
  const { freeItemPromo, ticketPromo } = line;
  const promotion = freeItemPromo ?? ticketPromo;
  if (!promotion?.promotionId || !(promotion.discountCents > 0)) return {};
  const receiptText = freeItemPromoReceiptText(line, t);
  return {
    promotionId: promotion.promotionId,
    ...(promotion.promotionName && { promotionName: promotion.promotionName }),
    unitPriceCents: wholeCents(unitPriceCents),
    optionsText: receiptText ? [optionsText, receiptText].filter(Boolean).join(', ') : optionsText,
  };
}

export function promotionQuestions({
  getState,
}: CartAccess): Pick<PromotionActions, 'previewPromotion' | 'promotionCheckNeeded'> {
  return {
    previewPromotion: ({ product, variant, addons = [], selectedOptions = [], quantity = 1, measuredQty }) => {
      const cart = getState();
      if (keepsLoadedPrices(cart)) return null;
      const line: CartLine = { product, variant, addons, selectedOptions, quantity, measuredQty };
      const trial: CartLine = { ...line, addons: [], selectedOptions: [], quantity: 1, catalogLine: true };
      if (applyCustomerPriceToLine(trial, activeCustomerPriceList(cart)).customerPrice) return null;
      const { list, ctx } = promotionEnvironment(cart);
      const { items } = applyCartPromotions([...cart.items, openLine(line)], list, { ...ctx, blocked: false });
      return items.at(-1)?.promotionRule ?? null;
    },

    promotionCheckNeeded: () => {
      const cart = getState();
      const { promotions } = usePromotionsStore.getState();
      if (cart.chargedCard || keepsLoadedPrices(cart) || !promotions.length) return false;
      const hasFreeItems = promotions.some(isFreeItemPromotion);
      return cart.items.some(
        (line) =>
          isPromoCandidate(line) || isTicketPromoCandidate(line) || (hasFreeItems && isFreeItemPromoCandidate(line)),
      );
    },
  };
}
