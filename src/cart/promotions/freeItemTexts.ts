/*
 * Puts free-item promotions into words for the cashier, the receipt and lists of promotions. The
 * hint and the summary both build on the same label for the items, which asks the caller's lookup
 * for product names and copes with missing ones. Amounts and quantities are computed elsewhere;
 * here they only decide which text applies.
 */
import type { Translate } from '../../i18n/languageStore.ts';
import type { CartLine } from '../lines/cartLine.ts';
import { offeredQuantity } from './freeItems.ts';
import type { FreeItemPromoInfo } from './promotionLines.ts';
import { positiveUnits } from './promotionLines.ts';
import { amountText, promotionNameOr } from './promotionTexts.ts';

/** Gives a product's name by its id. */
export type ProductNameLookup = (productId: string) => string | null | undefined;

/** Names the free items: "1× Cola", or what there is to choose from. */
export function freeItemPromoLabel(
  quantity: number | null | undefined,
  productIds: readonly string[],
  nameOf: ProductNameLookup,
  promotionName: string | null | undefined,
  t: Translate,
): string {
  // A label speaks of at least one item, even when the quantity is missing or 0.
  const qty = Math.max(1, positiveUnits(quantity));
  // Products that share a name are listed once, and those without a name drop out.
  const names = [...new Set(productIds.map((id) => nameOf(id)?.trim()).filter((name) => !!name))];
  // Tests the ids, not the names: with two products of which one has a name, the guest still has a
  // choice.
  if (productIds.length === 1 && names.length) return `${qty}× ${names[0]}`;
  if (!names.length) return t('promotion_free_item_of_promo', { qty, name: promotionNameOr(promotionName, t) });
  const shown = names.slice(0, 3);
  // Compared with the ids, so products whose names are unknown also bring the dots: three ids with
  // two known names give "Cola, Wasser, …".
  const more = productIds.length > shown.length ? ', …' : '';
  return t('promotion_free_item_of_choice', { qty, names: shown.join(', ') + more });
}

/** "2× Cola, 1× Wasser". */
export function freeItemPromoGrantedLabel(
  entries: readonly { name: string | null | undefined; freeQuantity: number | null | undefined }[],
): string {
  const quantities = new Map<string, number>();
  for (const entry of entries) {
    const name = entry.name?.trim();
    const quantity = positiveUnits(entry.freeQuantity);
    // Lines with the same name are added up: 1 and 2 free Cola become "3× Cola", at the place of
    // the first.
    if (name && quantity) quantities.set(name, (quantities.get(name) ?? 0) + quantity);
  }
  return [...quantities].map(([name, quantity]) => `${quantity}× ${name}`).join(', ');
}

/** Tells the cashier what the cart gets free, or what it lacks for that. */
export function freeItemPromoHintText(
  info: FreeItemPromoInfo | null | undefined,
  { nameOf, grantedLabel }: { nameOf: ProductNameLookup; grantedLabel?: string | null },
  t: Translate,
): string | null {
  if (!info) return null;
  const { promotion, freeQuantity, missingCents, grantedQuantity, productInCart } = info;
  const label = (quantity: number) => freeItemPromoLabel(quantity, promotion.productIds, nameOf, promotion.name, t);
  // Can apply although something was granted. With two items offered, one may fit above the
  // minimum while the second would still need 50 more.
  const missing =
    missingCents > 0
      ? `${t('promotion_free_hint_missing', { missing: amountText(missingCents), item: label(freeQuantity) })} ${t('promotion_free_hint_not_counted')}`
      : null;
  if (grantedQuantity > 0) {
    const granted = t('promotion_free_hint_granted', { item: grantedLabel || label(grantedQuantity) });
    return missing ? `${granted} ${missing}` : granted;
  }
  // Nothing is granted here. With the product in the cart and no amount missing there is nothing
  // to advise, so the result is null; the offer is only pointed out while the product is not in
  // the cart.
  if (missing || productInCart) return missing;
  return t('promotion_free_hint_available', { item: label(freeQuantity) });
}

/** What the receipt says about the free units of a line. */
export function freeItemPromoReceiptText(
  { freeItemPromo, quantity }: Pick<CartLine, 'freeItemPromo' | 'quantity'>,
  t: Translate,
): string | null {
  // Written as a negated "greater than", so that NaN or a missing number gives no text either.
  if (!freeItemPromo || !(freeItemPromo.discountCents > 0 && freeItemPromo.freeQuantity > 0)) return null;
  const name = promotionNameOr(freeItemPromo.promotionName, t);
  // A line that is free as a whole needs no number; 1 of 3 units does.
  return freeItemPromo.freeQuantity >= quantity
    ? t('receipt_free_item_promo', { name })
    : t('receipt_free_item_promo_qty', { qty: freeItemPromo.freeQuantity, name });
}

/** A free-item promotion in one line, from its record as the service lists it. */
export function freeItemPromoSummary(
  promotion: {
    name?: string | null;
    discountValue?: number | null;
    minOrderCents?: number | null;
    productIds?: string[] | null;
    freeProductIds?: string[] | null;
  },
  nameOf: ProductNameLookup,
  t: Translate,
): string {
  // Only null or a missing list falls back to the other; an empty list stays empty and leads to
  // the label with the promotion's name.
  const productIds = promotion.freeProductIds ?? promotion.productIds ?? [];
  // Uses the same upper limit as the granting, so the summary cannot promise more than the cart
  // gives.
  const quantity = Math.max(1, offeredQuantity({ discountValue: promotion.discountValue ?? 0 }));
  const item = freeItemPromoLabel(quantity, productIds, nameOf, promotion.name, t);
  return t('promotion_free_summary', { amount: amountText(promotion.minOrderCents), item });
}
