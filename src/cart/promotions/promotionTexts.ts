import type { Translate } from '../../i18n/languageStore.ts';
import { formatChf } from '../../money.ts';
import type { CartLine } from '../lines/cartLine.ts';
import type { Promotion } from './promotion.ts';
import { promotionFulfillmentTypes } from './promotionConditions.ts';
import type { PromotionEvent } from './promotionEvents.ts';
import type { PromotionHint } from './promotionLines.ts';

/** The name to show, "Aktion" for a promotion without one. */
export const promotionNameOr = (name: string | null | undefined, t: Translate): string => name || t('promotion_badge');

/** "CHF 12.50"; a missing amount counts as 0. */
export const amountText = (cents: number | null | undefined): string => formatChf(Math.round(cents ?? 0));

/** The key of a fulfilment type's name. */
export function fulfillmentLabelKey(fulfillmentType: string): string {
  const type = fulfillmentType.toUpperCase();
  return ['DINE_IN', 'PICKUP', 'DELIVERY'].includes(type) ? type.toLowerCase() : 'business_shipping';
}

const fulfillmentTypesText = (promotion: Promotion, t: Translate): string =>
  promotionFulfillmentTypes(promotion)
    .map((type) => t(fulfillmentLabelKey(type)))
    .join(' / ');

/** What the cashier is told when a promotion begins or ceases to apply. */
export function promotionEventText(event: PromotionEvent, t: Translate): string {
  const { promotion } = event;
  const name = promotionNameOr(promotion.name, t);
  if (event.kind === 'gained') return t('promotion_now_applied', { name });
  switch (event.reason) {
    case 'min_order':
      return promotion.discountType === 'FREE_ITEM'
        ? `${t('promotion_free_lost_min_order', { name, missing: amountText(event.missingCents) })} ${t('promotion_free_hint_not_counted')}`
        : t('promotion_lost_min_order', { name, amount: amountText(promotion.minOrderCents) });
    case 'fulfillment':
      return t('promotion_lost_fulfillment', { name, types: fulfillmentTypesText(promotion, t) });
    case 'blocked':
      return t('promotion_skipped_discount');
    case 'stale':
      return t('promotion_lost_stale');
    case 'expired':
      return t('promotion_lost_expired', { name });
  }
}

/** What a line lacks for its promotion; an incomplete bundle shows in the line's badge. */
export function promotionHintText(hint: PromotionHint | null | undefined, t: Translate): string | null {
  if (!hint || hint.reason === 'bundle') return null;
  const { promotion, reason, missingCents } = hint;
  const name = promotionNameOr(promotion.name, t);
  return reason === 'fulfillment'
    ? t('promotion_hint_fulfillment', { name, types: fulfillmentTypesText(promotion, t) })
    : t('promotion_hint_min_order', {
        name,
        amount: amountText(promotion.minOrderCents),
        missing: amountText(missingCents),
      });
}

/** What stands beside a line about its discount, or about the bundle that it could complete. */
export function lineDiscountBadge(line: CartLine, discountCents: number, t: Translate): string | null {
  const { freeItemPromo, ticketPromo, itemDiscount, promotionHint } = line;
  const reduced = discountCents > 0;
  if (reduced && freeItemPromo && freeItemPromo.freeQuantity > 0) {
    const name = promotionNameOr(freeItemPromo.promotionName, t);
    return `${name} ${freeItemPromo.freeQuantity}× ${t('promotion_free_badge')}`;
  }
  if (reduced && ticketPromo && ticketPromo.discountCents > 0)
    return `${promotionNameOr(ticketPromo.promotionName, t)} -${amountText(discountCents)}`;
  if (!reduced || !itemDiscount) {
    const bundle = promotionHint?.reason === 'bundle' ? promotionHint.promotion : null;
    return bundle?.bundleBuy ? `${promotionNameOr(bundle.name, t)} ${bundle.bundleBuy}/${bundle.bundlePay}` : null;
  }
  const off = `-${itemDiscount.type === 'PERCENTAGE' ? `${itemDiscount.value}%` : amountText(discountCents)}`;
  if (line.promotionId) return `${promotionNameOr(line.promotionName, t)} ${off}`;
  return line.storedDeductionName ? `${line.storedDeductionName} ${off}` : off;
}
