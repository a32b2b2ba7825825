import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showAlert } from '../../platform/notices.ts';
import type { MenuProduct, ProductVariant } from '../../shop/products/catalogue.ts';
import { isOpenPriceProduct, normalizeCourse } from '../../shop/products/productEntry.ts';
import { atQuantity } from '../lines/atQuantity.ts';
import type { CartLine } from '../lines/cartLine.ts';
import { openPriceUnitCents } from '../lines/linePrices.ts';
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
import { type CartState, type ChangeOf, cartHolds, EMPTY_CART, itemDiscountAllowed } from './cartState.ts';
import { discountCents } from './cartTotals.ts';
import { optionsTextAt, withAdded, withEdited } from './enteredLines.ts';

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
      const cart = getState();
      if (refusesMissingPrice(product, entered.variant) || refusesLockedOrder(cart)) return false;
      setState({ items: withAdded(cart, product, entered) });
      return true;
    },

    replaceItem: (index, product, edited = {}) => {
      const cart = getState();
      const line = cart.items[index];
      if (refusesMissingPrice(product, edited.variant) || refusesLockedOrder(cart) || refusesCollectedMoney(cart))
        return;
      if (!line || refusesSplitPart(line) || refusesStoredLine(line, edited.quantity ?? 1)) return;
      setState({ items: withEdited(cart, line, product, edited) });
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
