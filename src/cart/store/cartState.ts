import type { OrderLine } from '../../service/orders/orderRecord.ts';
import type { LoadedSettle } from '../../service/orders/payable.ts';
import type { SplitSelectionEntry } from '../../service/orders/split/splitSelection.ts';
import { isVoucherSaleLine } from '../../shop/products/catalogue.ts';
import type { BusinessCustomer } from '../businessCustomer.ts';
import type { ChargedCard, PaymentLeg } from '../collected/paymentLegs.ts';
import type { CustomerPriceList } from '../customerPrices.ts';
import type { CartDiscount, CartLine } from '../lines/cartLine.ts';
import type { FreeItemPromoInfo } from '../promotions/promotionLines.ts';

export type FulfillmentType = 'DINE_IN' | 'PICKUP' | 'DELIVERY';

/**
 * "off": no customer, or the location has no customer prices; "cached": the stored list is in use; "failed": none is,
 * so catalogue prices apply.
 */
export type CustomerPricesStatus = 'off' | 'loading' | 'ready' | 'cached' | 'failed';

/** The customer of a phone or delivery order. */
export interface PhoneCustomer {
  name: string;
  phone: string;
  /** Street, a comma, postal code and city. */
  address?: string;
  posContactId?: string;
  note?: string;
  /** Of the service's app for guests. */
  userNumber?: string;
}

export interface VPointsRedeem {
  userId?: string | undefined;
  userNumber: string;
  amountCents: number;
}

/** The one sale that the register is at. */
export interface CartState {
  items: CartLine[];
  fulfillmentType: FulfillmentType;
  tableNumber: string;
  /** Named on a loaded ticket. */
  customer: { name: string; userNumber?: string; userId?: string } | null;
  businessCustomer: BusinessCustomer | null;
  discount: CartDiscount | null;
  /** The business customer's discount waits until no line carries a promotion. */
  businessDiscountHeld: boolean;
  /** Counts only while it belongs to `businessCustomer`. */
  customerPrices: CustomerPriceList | null;
  customerPricesStatus: CustomerPricesStatus;
  note: string;
  /** Of the customer who collects a loyalty stamp with this sale. */
  stampEmail: string;
  tipCents: number;
  loadedTicketId: string | null;
  /** Null for a loaded order without number, which is paid as it is. */
  loadedTicketNumber: string | null;
  loadedTicketItems: OrderLine[] | null;
  /** The courses with which the kitchen was still to wait. */
  loadedHeldCourses: number[] | null;
  /** The table of a loaded ticket: unless staff here moved it, it stays where other registers have moved it since. */
  loadedTableNumber: string | null;
  /** Stored total of a loaded order without number. */
  loadedTotalCents: number | null;
  loadedSettle: LoadedSettle | null;
  loadedReservationId: string | null;
  /** The ticket that this cart is a split part of. */
  splitOriginalTicketId: string | null;
  splitSelectedItems: SplitSelectionEntry[] | null;
  /** A card charge made and not yet booked. */
  chargedCard: ChargedCard | null;
  paidSplitLegs: PaymentLeg[] | null;
  /** The highest age confirmed for this sale. */
  ageConfirmed: number;
  phoneCustomer: PhoneCustomer | null;
  vPointsRedeem: VPointsRedeem | null;
  /** From the checkout until the payment dialog closes, nothing is priced anew. */
  promotionsFrozen: boolean;
  freeItemPromoInfo: FreeItemPromoInfo | null;
  voucherCode: string | null;
}

/** Of a cart that is no loaded ticket, no split part and no reservation's. */
export const NOTHING_LOADED = {
  loadedTicketId: null,
  loadedTicketNumber: null,
  loadedTicketItems: null,
  loadedHeldCourses: null,
  loadedTableNumber: null,
  loadedTotalCents: null,
  loadedSettle: null,
  loadedReservationId: null,
  splitOriginalTicketId: null,
  splitSelectedItems: null,
} satisfies Partial<CartState>;

export const freshCart: Readonly<CartState> = {
  items: [],
  fulfillmentType: 'DINE_IN',
  tableNumber: '',
  customer: null,
  businessCustomer: null,
  discount: null,
  businessDiscountHeld: false,
  customerPrices: null,
  customerPricesStatus: 'off',
  note: '',
  stampEmail: '',
  tipCents: 0,
  ...NOTHING_LOADED,
  chargedCard: null,
  paidSplitLegs: null,
  ageConfirmed: 0,
  phoneCustomer: null,
  vPointsRedeem: null,
  promotionsFrozen: false,
  freeItemPromoInfo: null,
  voucherCode: null,
};

type LoadedCart = Pick<CartState, 'loadedTicketId' | 'loadedTicketNumber' | 'splitOriginalTicketId'>;

/** A loaded order without ticket number: paid at its stored amount, and nothing on it can be changed. */
export const isLoadedOrderLocked = (cart: LoadedCart): boolean =>
  !!cart.loadedTicketId && !cart.loadedTicketNumber && !cart.splitOriginalTicketId;

/** Neither a ticket, nor a loaded order, nor a part of one: the service hears of the sale only when it is paid. */
export const isNewSale = (cart: LoadedCart): boolean =>
  !cart.loadedTicketId && !cart.loadedTicketNumber && !cart.splitOriginalTicketId;

/** Whether the lines keep the prices with which they were loaded or split: no promotions, no customer prices. */
export const keepsLoadedPrices = (cart: LoadedCart): boolean =>
  isLoadedOrderLocked(cart) || !!cart.splitOriginalTicketId;

/** Whether a line of this product may carry a discount of its own. */
export const itemDiscountAllowed = (cart: LoadedCart, productId: string | null | undefined): boolean =>
  !isVoucherSaleLine(productId) && !keepsLoadedPrices(cart);
