import type { Translate } from '../../../i18n/languageStore.ts';
import { formatChf } from '../../../money.ts';
import { type FieldKinds, listIn, withIds, withKinds } from '../../../platform/outsideData.ts';
import { freeItemPromoSummary, type ProductNameLookup } from '../freeItemTexts.ts';
import { amountText } from '../promotionTexts.ts';

/** A promotion as the service lists it for its owner, active or not. */
export interface ListedPromotion {
  id: string;
  name: string;
  discountType: string;
  /** Whole percent for "PERCENTAGE", Rappen for "FIXED_AMOUNT", the number of items for "FREE_ITEM". */
  discountValue?: number | null;
  specialPriceCents?: number | null;
  bundleBuy?: number | null;
  bundlePay?: number | null;
  minOrderCents?: number | null;
  scope: string;
  categoryIds?: string[] | null;
  productIds?: string[] | null;
  freeProductIds?: string[] | null;
  /** Absent counts as active. */
  isActive?: boolean;
}

const KINDS: FieldKinds<ListedPromotion> = {
  id: 'string',
  name: 'string',
  discountType: 'string',
  discountValue: 'number',
  specialPriceCents: 'number',
  bundleBuy: 'number',
  bundlePay: 'number',
  minOrderCents: 'number',
  scope: 'string',
};

const idsIn = (list: unknown): string[] | null => (Array.isArray(list) ? list : null);

/** Reads `[…]` or `{promotions: […]}`. */
export const readListedPromotions = (body: unknown): ListedPromotion[] =>
  withIds<ListedPromotion>(listIn(body, 'promotions')).map((sent) => ({
    ...withKinds(sent, KINDS),
    categoryIds: idsIn(sent.categoryIds),
    productIds: idsIn(sent.productIds),
    freeProductIds: idsIn(sent.freeProductIds),
  }));

/** In place of a number that nobody tells. */
const UNKNOWN = '?';

function valueText({ discountType, discountValue, specialPriceCents, bundleBuy, bundlePay }: ListedPromotion): string {
  if (discountType === 'PERCENTAGE') return `-${discountValue ?? UNKNOWN}%`;
  if (discountType === 'SPECIAL_PRICE' && typeof specialPriceCents === 'number') return formatChf(specialPriceCents);
  if (discountType === 'BUNDLE_X_FOR_Y' && bundleBuy) return `${bundleBuy}/${bundlePay ?? UNKNOWN}`;
  return `-${amountText(discountValue)}`;
}

/** What it gives and for which products, in one line. */
export function listedPromotionSummary(promotion: ListedPromotion, nameOf: ProductNameLookup, t: Translate): string {
  const { discountType, scope, categoryIds, productIds } = promotion;
  if (discountType === 'FREE_ITEM') return freeItemPromoSummary(promotion, nameOf, t);
  const scopeText =
    scope === 'ALL'
      ? t('promotion_scope_all')
      : scope === 'CATEGORY'
        ? `${t('promotion_scope_category')} (${categoryIds?.length ?? 0})`
        : `${t('promotion_scope_product')} (${productIds?.length ?? 0})`;
  return `${valueText(promotion)} · ${scopeText}`;
}
