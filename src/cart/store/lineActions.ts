import { useLanguageStore } from '../../i18n/languageStore.ts';
import { amountOf } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { withoutPriceNotes } from '../../service/orders/priceNotes.ts';
import { isCatalogueProductId, type MenuProduct, type ProductVariant } from '../../shop/products/catalogue.ts';
import { isOpenPriceProduct, normalizeCourse } from '../../shop/products/productEntry.ts';
import { atQuantity } from '../lines/atQuantity.ts';
import type { CartLine } from '../lines/cartLine.ts';
import { applyCustomerPriceToLine } from '../lines/customerPricedLines.ts';
import { joiningLineIndex } from '../lines/joiningLine.ts';
import { isMeasuredLine, openPriceUnitCents } from '../lines/linePrices.ts';
import { wantedOtherwise } from '../lines/orderedPieces.ts';
import { WITHOUT_PROMOTION } from '../lines/promotedLines.ts';
import { noteVoucherCartLeft } from '../loaded/ticketDiscount.ts';
import type { CartAccess, LineActions } from './cartActions.ts';
import {
  cappedDiscountOf,
  noteDiscountCapped,
  refusesCollectedMoney,
  refusesLockedOrder,
  showRefusal,
} from './cartNotices.ts';
import { newQuantityJoinsPlainLine } from './cartPromotions.ts';
import { type CartState, type ChangeOf, cartHolds, EMPTY_CART, itemDiscountAllowed } from './cartState.ts';
import { discountCents } from './cartTotals.ts';
import { activeCustomerPriceList } from './discountBase.ts';

/** True, and said, when the price of an open-price product was not entered. */
function refusesMissingPrice(product: MenuProduct, variant?: ProductVariant | null): boolean {
  if (!isOpenPriceProduct(product) || Number(openPriceUnitCents(product, variant)) > 0) return false;
  console.warn('[OpenPrice] Diverse-Artikel ohne Betrag > 0 abgewiesen:', product.id, product.name);
  showAlert(product.name ?? '', useLanguageStore.getState().t('open_price_blocked'));
  return true;
}

/** True, and said, when a line of a saved ticket sells at its stored price, which holds for its stored quantity. */
function refusesStoredLine(line: CartLine, quantity: number): boolean {
  if (!line.storedDeduction || quantity === line.quantity) return false;
  showRefusal('discount', 'promotion_stored_line_locked');
  return true;
}

/** True, and said, for more pieces of a machine that has a serial number: each has its own. */
function refusesSecondMachine(line: CartLine, quantity: number): boolean {
  if (!line.serialNumber || quantity <= line.quantity) return false;
  showRefusal('serial_number', 'serial_qty_one');
  return true;
}

/** True, and said, for a line of a split bill's part: what is taken out here would be paid by nobody. */
function refusesSplitPart(line: CartLine | undefined): boolean {
  if (line?.splitPart) showRefusal('split_bill', 'ticket_merge_blocked_split');
  return !!line?.splitPart;
}

/** A stored deduction has its note in the options, and takes it along when it goes. */
const optionsTextAt = ({ optionsText, storedDeduction }: CartLine, keepsDeduction: boolean): string | undefined =>
  storedDeduction && !keepsDeduction ? withoutPriceNotes(optionsText) || undefined : optionsText;

/** A ticket that was opened for guests who had not ordered yet. */
const wasLoadedEmpty = (cart: CartState): boolean => cartHolds(cart, 'ticket') && !cart.loadedTicketItems.length;

/**
 * The cart without a line. With the last one goes the guest, and all that was his; only where the next order goes to, and who
 * has called for it, stays. A ticket that had no lines from the start keeps its guests: a wrong tap must not cost them their
 * table and their deposit.
 */
function withoutLine(cart: CartState, index: number): ChangeOf<CartState> {
  const items = cart.items.filter((_, position) => position !== index);
  if (items.length || wasLoadedEmpty(cart)) return { items };
  const { tableNumber, separateAt, phoneCustomer } = cart;
  return { ...EMPTY_CART, tableNumber, separateAt, phoneCustomer };
}

export function lineActions({ getState, setState }: CartAccess): LineActions {
  const writeLine = (index: number, change: (line: CartLine) => CartLine): void => {
    const { items } = getState();
    const line = items[index];
    if (line && !refusesSplitPart(line)) setState({ items: items.with(index, change(line)) });
  };

  const writeWish = (index: number, wish: Pick<CartLine, 'note' | 'course'>): void => {
    const { items } = getState();
    const line = items[index];
    if (!line || refusesSplitPart(line)) return;
    setState({ items: items.toSpliced(index, 1, ...wantedOtherwise(line, { ...line, ...wish })) });
  };

  const takeOutLine = (index: number): void => {
    const cart = getState();
    const change = withoutLine(cart, index);
    if (!change.items?.length) noteVoucherCartLeft(cart, discountCents(cart));
    setState(change);
  };

  return {
    addItem: (product, entered = {}) => {
      const { variant, addons = [], selectedOptions = [], quantity = 1, itemDiscount, measuredQty } = entered;
      const cart = getState();
      if (refusesMissingPrice(product, variant) || refusesLockedOrder(cart)) return false;
      const isCatalogueLine = (entered.fromCatalogue === true && isCatalogueProductId(product.id)) || undefined;
      const discount = (itemDiscountAllowed(cart, product.id) && itemDiscount) || undefined;
      const override =
        discount?.type === 'FIXED' && amountOf(entered.overrideUnitCents) > 0 && entered.overrideUnitCents;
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
      const joinedIndex = discount
        ? -1
        : joiningLineIndex(cart.items, line, () => newQuantityJoinsPlainLine(cart, line));
      if (joinedIndex < 0) setState({ items: [...cart.items, line] });
      else writeLine(joinedIndex, (joined) => atQuantity(joined, joined.quantity + line.quantity));
      return true;
    },

    replaceItem: (index, product, edited = {}) => {
      const { variant, addons = [], selectedOptions = [], quantity = 1, note } = edited;
      const { itemDiscount, serialNumber, overrideUnitCents } = edited;
      const cart = getState();
      const line = cart.items[index];
      if (refusesMissingPrice(product, variant) || refusesLockedOrder(cart) || refusesCollectedMoney(cart)) return;
      if (!line || refusesSplitPart(line) || refusesStoredLine(line, quantity)) return;

      const own = atQuantity(line, isMeasuredLine(line) ? 1 : quantity);
      const wanted = itemDiscount === undefined ? own.itemDiscount : itemDiscount;
      const keepsDiscount = wanted?.type === own.itemDiscount?.type && wanted?.value === own.itemDiscount?.value;
      const given = (itemDiscountAllowed(cart, product.id) && wanted) || undefined;
      const discount = keepsDiscount ? own.itemDiscount : given;
      const keepsPromotion = !!line.promotionId && keepsDiscount;
      const leavesPromotions = itemDiscount === null && !!line.promotionId && !!line.itemDiscount;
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
      setState({ items: cart.items.toSpliced(index, 1, ...wantedOtherwise(line, replaced)) });
    },

    removeItem: (index) => {
      const cart = getState();
      if (refusesLockedOrder(cart) || refusesCollectedMoney(cart) || !cart.items[index]) return;
      if (refusesSplitPart(cart.items[index])) return;
      const capped = cappedDiscountOf(cart);
      takeOutLine(index);
      noteDiscountCapped(capped, getState());
    },

    updateQuantity: (index, quantity) => {
      const cart = getState();
      const line = cart.items[index];
      if (refusesLockedOrder(cart) || !line || refusesSplitPart(line)) return;
      if (quantity < line.quantity && refusesCollectedMoney(cart)) return;
      const capped = cappedDiscountOf(cart);
      if (quantity <= 0) takeOutLine(index);
      else if (quantity === line.quantity || refusesStoredLine(line, quantity)) return;
      else if (refusesSecondMachine(line, quantity)) return;
      else writeLine(index, () => atQuantity(line, quantity));
      noteDiscountCapped(capped, getState());
    },

    updateItemNote: (index, note) => writeWish(index, { note: note || undefined }),

    updateItemCourse: (index, course) => writeWish(index, { course: normalizeCourse(course) }),

    setItemDiscount: (index, discount) => {
      const cart = getState();
      if (discount && refusesCollectedMoney(cart)) return;
      const line = cart.items[index];
      if (!line || (discount && !itemDiscountAllowed(cart, line.product.id))) return;
      const leavesPromotions = !discount && !!line.promotionId && !!line.itemDiscount;
      writeLine(index, () => ({
        ...line,
        ...WITHOUT_PROMOTION,
        itemDiscount: discount && discount.value > 0 ? discount : undefined,
        fullDiscount: undefined,
        overrideUnitCents: undefined,
        promoEligible: leavesPromotions ? undefined : line.promoEligible,
        promotionHint: undefined,
        freeItemPromo: undefined,
        ticketPromo: undefined,
        optionsText: optionsTextAt(line, false),
        storedDeduction: undefined,
        storedDeductionName: undefined,
      }));
    },
  };
}
