import type { MenuProduct, ProductAddon, ProductVariant, SelectedOption } from '../../shop/products/catalogue.ts';
import type { Promotion } from '../promotions/promotion.ts';
import type { PromotionHint } from '../promotions/promotionLines.ts';

/** A discount on one line. */
export interface ItemDiscount {
  type: 'PERCENTAGE' | 'FIXED';
  /** Percent, or Rappen off the whole line. */
  value: number;
  /** Takes off the value to the Rappen; any other discount is brought to 5 Rappen. */
  exact?: true;
}

/** The discount on the whole cart. */
export interface CartDiscount {
  type: 'PERCENTAGE' | 'FIXED';
  /** Percent of the discount base; not read for "FIXED". */
  value: number;
  /** What a "FIXED" discount takes off, at most the goods; not read for "PERCENTAGE". */
  amountCents: number;
  /** The business customer's own discount, set by the register. */
  businessAuto?: true;
  /** Restored from a saved ticket. */
  fromTicket?: true;
}

/** Marks a line that is sold at a business customer's price. */
export interface CustomerPriceMarker {
  businessCustomerId: string;
  unitCents: number;
  /** What the catalogue charges for the same. */
  listUnitCents: number;
}

/** Units of a line that a promotion gives free. */
export interface FreeItemMarker {
  promotionId: string;
  promotionName: string | null;
  freeQuantity: number;
  discountCents: number;
}

/** A promotion on a line of a saved ticket; the line's stored price stays as it is. */
export interface TicketPromotionMarker {
  promotionId: string;
  promotionName: string | null;
  discountCents: number;
}

/** The appointment that a line pays. */
export interface AppointmentRef {
  id: string;
  number: string;
}

/** One line of the cart. It is never changed in place: each change makes a new record. */
export interface CartLine {
  /** Tells the line from all others, also of the same product. The cart gives it, and it stays until the line goes. */
  key?: number;
  /** As sold: from the catalogue, a copy with another price, or a product that the register made. */
  product: MenuProduct;
  variant?: ProductVariant;
  addons: ProductAddon[];
  selectedOptions: SelectedOption[];
  /** 1 on a measured line. */
  quantity: number;
  note?: string;
  /** Typed, or set by the promotion that `promotionId` names. */
  itemDiscount?: ItemDiscount;
  /** An amount off the line before pieces were taken out, and off how many it was. */
  fullDiscount?: { cents: number; quantity: number } | undefined;
  /** A line with one never takes further quantity. */
  serialNumber?: string;
  /** Kilograms, metres or litres. */
  measuredQty?: number;
  course?: number;
  /** The typed unit price of an open-price product. */
  openPriceCents?: number;
  /** The unit price that somebody allowed for this line; carried as a "FIXED" item discount. */
  overrideUnitCents?: number;

  /** Added from the catalogue, so it may take a business customer's price. */
  catalogLine?: true;
  customerPrice?: CustomerPriceMarker;

  /** Takes part in promotions. */
  promoEligible?: true;
  promotionId?: string;
  promotionName?: string;
  /** The promotion behind the item discount. */
  promotionRule?: Promotion;
  /** A promotion that does not apply yet. */
  promotionHint?: PromotionHint;
  freeItemPromo?: FreeItemMarker;
  ticketPromo?: TicketPromotionMarker;

  /** Of a line from a saved ticket with a number: how many of its pieces that has. The others were added since. */
  orderedPieces?: number;
  ticketPromoEligible?: true;
  /** Of the part of a split bill: paid as it is, since the whole part is taken off the bill afterwards. */
  splitPart?: true;
  /** The item discount reproduces the price at which a ticket's line was stored. */
  storedDeduction?: true;
  storedDeductionName?: string;
  /** The variant of a loaded line, whose record is not restored. */
  loadedVariantId?: string;
  /** The options of a loaded line, whose records are not restored. */
  optionsText?: string;
  appointmentRef?: AppointmentRef;
}
