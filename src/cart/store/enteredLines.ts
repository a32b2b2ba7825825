import { amountOf } from '../../money.ts';
import { withoutPriceNotes } from '../../service/orders/priceNotes.ts';
import { isCatalogueProductId, type MenuProduct } from '../../shop/products/catalogue.ts';
import { normalizeCourse } from '../../shop/products/productEntry.ts';
import { atQuantity } from '../lines/atQuantity.ts';
import type { CartLine } from '../lines/cartLine.ts';
import { applyCustomerPriceToLine } from '../lines/customerPricedLines.ts';
import { joiningLineIndex } from '../lines/joiningLine.ts';
import { isMeasuredLine, openPriceUnitCents } from '../lines/linePrices.ts';
import { wantedOtherwise } from '../lines/orderedPieces.ts';
import type { LineChoice, NewLine } from './cartActions.ts';
import { newQuantityJoinsPlainLine } from './cartPromotions.ts';
import { type CartState, cartHolds, itemDiscountAllowed } from './cartState.ts';
import { activeCustomerPriceList } from './discountBase.ts';

/*
 * What staff enter, as lines of the cart: before promotions, which look at the whole cart.
 */

/** The lines with one more, or with its quantity on an equal one. */
export function withAdded(cart: CartState, product: MenuProduct, entered: NewLine): CartLine[] {
  const { variant, addons = [], selectedOptions = [], quantity = 1, itemDiscount, measuredQty } = entered;
  const isCatalogueLine = (entered.fromCatalogue === true && isCatalogueProductId(product.id)) || undefined;
  const discount = (itemDiscountAllowed(cart, product.id) && itemDiscount) || undefined;
  const override = discount?.type === 'FIXED' && amountOf(entered.overrideUnitCents) > 0 && entered.overrideUnitCents;
  const measured = amountOf(measuredQty) > 0 && measuredQty;

  const line = applyCustomerPriceToLine(
    {
      product,
      variant: variant ?? undefined,
      addons,
      selectedOptions,
      quantity: measured ? 1 : quantity,
      note: entered.note || undefined,
      itemDiscount: discount,
      serialNumber: entered.serialNumber?.trim() || undefined,
      measuredQty: measured || undefined,
      course: normalizeCourse(entered.course),
      openPriceCents: openPriceUnitCents(product, variant),
      overrideUnitCents: override || undefined,
      catalogLine: isCatalogueLine,
      promoEligible: isCatalogueLine,
    },
    cartHolds(cart, 'part') ? null : activeCustomerPriceList(cart),
  );
  // A discount given with the units is theirs alone.
  const joinedIndex = discount ? -1 : joiningLineIndex(cart.items, line, () => newQuantityJoinsPlainLine(cart, line));
  const joined = cart.items[joinedIndex];
  return joined
    ? cart.items.with(joinedIndex, atQuantity(joined, joined.quantity + line.quantity))
    : [...cart.items, line];
}

/** A stored deduction has its note in the options, and takes it along when it goes. */
export const optionsTextAt = (
  { optionsText, storedDeduction }: CartLine,
  keepsDeduction: boolean,
): string | undefined =>
  storedDeduction && !keepsDeduction ? withoutPriceNotes(optionsText) || undefined : optionsText;

/** The lines with one of them edited. */
export function withEdited(cart: CartState, line: CartLine, product: MenuProduct, edited: LineChoice): CartLine[] {
  const { variant, addons = [], selectedOptions = [], quantity = 1, note } = edited;
  const { itemDiscount, serialNumber, overrideUnitCents } = edited;
  const own = atQuantity(line, isMeasuredLine(line) ? 1 : quantity);
  const wanted = itemDiscount === undefined ? own.itemDiscount : itemDiscount;
  const keepsDiscount = wanted?.type === own.itemDiscount?.type && wanted?.value === own.itemDiscount?.value;
  const given = (itemDiscountAllowed(cart, product.id) && wanted) || undefined;
  const discount = keepsDiscount ? own.itemDiscount : given;
  const keepsPromotion = !!line.promotionId && keepsDiscount;
  const leavesPromotions = itemDiscount === null && !!line.promotionId && !!own.itemDiscount;
  const keepsDeduction = !!line.storedDeduction && keepsDiscount;
  const override = overrideUnitCents === undefined ? line.overrideUnitCents : amountOf(overrideUnitCents);
  // A loaded line brings its variant and options as text; they hold until something else is chosen.
  const keepsLoadedChoice = !variant && !addons.length && !selectedOptions.length;

  const replaced: CartLine = {
    key: line.key,
    product,
    variant: variant ?? undefined,
    addons,
    selectedOptions,
    quantity: own.quantity,
    note: note || undefined,
    itemDiscount: discount,
    fullDiscount: keepsDiscount ? own.fullDiscount : undefined,
    serialNumber: serialNumber === undefined ? line.serialNumber : serialNumber?.trim() || undefined,
    measuredQty: line.measuredQty,
    course: line.course,
    openPriceCents: openPriceUnitCents(product, variant),
    overrideUnitCents: (!keepsPromotion && discount?.type === 'FIXED' && override) || undefined,
    catalogLine: line.catalogLine,
    promoEligible: leavesPromotions ? undefined : line.promoEligible,
    ...(keepsPromotion && {
      promotionId: line.promotionId,
      promotionName: line.promotionName,
      promotionRule: line.promotionRule,
    }),
    freeItemPromo: discount ? undefined : line.freeItemPromo,
    orderedPieces: line.orderedPieces,
    ...(keepsDeduction && { storedDeduction: true, storedDeductionName: line.storedDeductionName }),
    ...(keepsLoadedChoice && {
      loadedVariantId: line.loadedVariantId,
      optionsText: optionsTextAt(line, keepsDeduction),
      ticketPromoEligible: line.ticketPromoEligible,
    }),
    appointmentRef: line.appointmentRef,
  };
  return cart.items.toSpliced(cart.items.indexOf(line), 1, ...wantedOtherwise(line, replaced));
}
