import type { StoreApi } from 'zustand';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import type { LoadedOrderSummary, SettleBlockReason } from '../../service/orders/payable.ts';
import type { SplitSelectionEntry } from '../../service/orders/split/splitSelection.ts';
import type { MenuProduct, ProductAddon, ProductVariant, SelectedOption } from '../../shop/products/catalogue.ts';
import type { BusinessCustomer } from '../businessCustomer.ts';
import type { ChargedCard, PaymentLeg } from '../collected/paymentLegs.ts';
import type { AppointmentRef, CartDiscount, CartLine, ItemDiscount } from '../lines/cartLine.ts';
import type { Promotion } from '../promotions/promotion.ts';
import type {
  CartState,
  ChangeOf,
  CustomerPricesStatus,
  FulfillmentType,
  PhoneCustomer,
  VPointsRedeem,
} from './cartState.ts';
import type { TaxBreakdownRow } from './cartTotals.ts';

/** What is chosen for a product on its line; absent fields are as after a plain tap on it. */
export interface LineChoice {
  variant?: ProductVariant | null | undefined;
  addons?: ProductAddon[] | undefined;
  selectedOptions?: SelectedOption[] | undefined;
  quantity?: number | undefined;
  note?: string | null | undefined;
  itemDiscount?: ItemDiscount | null | undefined;
  serialNumber?: string | null | undefined;
  overrideUnitCents?: number | null | undefined;
}

export interface NewLine extends LineChoice {
  measuredQty?: number | null | undefined;
  course?: number | null | undefined;
  /** Opens the line to promotions and customer prices. */
  fromCatalogue?: boolean | undefined;
}

/** An action that the sale does not allow says so itself and changes nothing. */
export interface LineActions {
  /** Adds a line, or its quantity to an equal one. Answers whether it is in the cart now. */
  addItem: (product: MenuProduct, line?: NewLine) => boolean;
  /**
   * Writes an edited line in its place. An absent discount, serial number or unit price keeps the line's own; a discount
   * of null removes it.
   */
  replaceItem: (index: number, product: MenuProduct, line?: LineChoice) => void;
  removeItem: (index: number) => void;
  /** 0 or less removes the line. */
  updateQuantity: (index: number, quantity: number) => void;
  updateItemNote: (index: number, note: string) => void;
  updateItemCourse: (index: number, course: number | null | undefined) => void;
  setItemDiscount: (index: number, discount: ItemDiscount | null) => void;
}

export interface LineQuestions {
  /** What the cart will charge for a line that is added, or edited in place of the one with this key. */
  previewPrice: (product: MenuProduct, line: NewLine, key?: number) => number;
}

export interface SaleActions {
  setFulfillmentType: (fulfillmentType: FulfillmentType) => void;
  /** `isSeparate`: staff want a ticket of its own there, although one is open. */
  setTableNumber: (tableNumber: string, isSeparate?: boolean) => void;
  setCustomer: (customer: CartState['customer']) => void;
  setNote: (note: string) => void;
  setStampEmail: (email: string) => void;
  setPhoneCustomer: (customer: PhoneCustomer | null) => void;
  setChargedCard: (card: ChargedCard | null) => void;
  setPaidSplitLegs: (legs: PaymentLeg[] | null | undefined) => void;
  /** The charged card is the last of these legs now; in one change, or the money would be there twice or not at all. */
  takeChargeAsLeg: (legs: PaymentLeg[]) => void;
  /** Never lowers what was confirmed before. */
  setAgeConfirmed: (age: number | null | undefined) => void;
  setVPointsRedeem: (redeem: VPointsRedeem | null | undefined) => void;
  /** Takes the voucher off as well; a voucher is applied by this and then `setVoucherCode`. */
  setDiscount: (discount: CartDiscount | null) => void;
  setVoucherCode: (code: string | null) => void;
  setTipCents: (cents: number) => void;
  /** Empties the cart without asking. */
  clearCart: () => void;
  /** Applies the device's default while nothing is in the cart and nobody has chosen yet. */
  loadDefaultFulfillment: () => Promise<void>;
  setDefaultFulfillment: (fulfillmentType: FulfillmentType) => Promise<void>;
}

export interface CustomerPriceActions {
  /** Puts a business customer on the cart, with its discount and its prices. */
  setBusinessCustomer: (customer: BusinessCustomer | null) => void;
  /** Loads the customer's price list again. */
  reloadCustomerPrices: () => void;
  /** The status once the running load has ended, or after this time. */
  awaitCustomerPrices: (milliseconds: number) => Promise<CustomerPricesStatus>;
  /** The product as the cart's business customer buys it. */
  customerPricedProduct: (product: MenuProduct) => MenuProduct;
}

export interface PromotionActions {
  /** While frozen, nothing is priced anew without force. */
  setPromotionsFrozen: (frozen: boolean) => void;
  /** Prices the cart again, since time has passed; true when something changed. */
  recomputePromotions: (options?: { force?: boolean }) => boolean;
  /** The promotion that a line would get if the cart had neither discount nor voucher. */
  previewPromotion: (
    line: Pick<CartLine, 'product'> &
      Partial<Pick<CartLine, 'variant' | 'addons' | 'selectedOptions' | 'quantity' | 'measuredQty'>>,
  ) => Promotion | null;
  /** Whether the amount to pay depends on promotions, so that they should be fresh. */
  promotionCheckNeeded: () => boolean;
}

export interface TicketActions {
  /**
   * Replaces the sale by a saved ticket, by an order without number, or by the part of one that a guest pays apart. All
   * of it is one change: nothing of the former guest stays, but money that waits in an empty cart for its ticket. False
   * when the cart may not be changed, or money was taken in for what it holds. Ask `mayOpenTicket` before.
   */
  loadFromTicket: (order: OrderRecord, part?: readonly SplitSelectionEntry[]) => boolean;
  /** Somebody else works at the register: guests who have not ordered yet are at their table, not in the cart. */
  leaveUnorderedTicket: () => void;
  /** Puts a saved ticket before the lines in the cart; nothing when the order has no number or the cart is locked. */
  mergeFromTicket: (order: OrderRecord) => 'merged' | 'blocked' | undefined;
  /** Takes over what a loaded order now costs. */
  applyLoadedOrderRefresh: (order: OrderRecord | null | undefined) => void;
  getLoadedOrderSummary: () => LoadedOrderSummary | null;
  /** Links the line that pays an appointment to it; false when there is none. */
  tagAppointmentLine: (appointment: AppointmentRef, productId?: string) => boolean;
}

export interface CartTotals {
  getSubtotalCents: () => number;
  getDiscountCents: () => number;
  getTaxBreakdown: () => TaxBreakdownRow[];
  getTaxCents: () => number;
  getNetSubtotalCents: () => number;
  /** To 5 Rappen. */
  getTotalCents: () => number;
  getRoundingDiffCents: () => number;
  /** What to collect for the goods. */
  getSettleTotalCents: () => number;
  /** Why a loaded order may not be charged. */
  getSettleBlockReason: () => SettleBlockReason | null;
  /** With the tip. */
  getGrandTotalCents: () => number;
  getItemCount: () => number;
}

export type CartStore = CartState &
  LineActions &
  LineQuestions &
  SaleActions &
  CustomerPriceActions &
  PromotionActions &
  TicketActions &
  CartTotals;

export type CartChange = ChangeOf<CartStore>;

/** The store as its parts see it. */
export interface CartAccess extends Pick<StoreApi<CartStore>, 'getState'> {
  setState: (change: CartChange | ((cart: CartStore) => CartChange)) => void;
}
