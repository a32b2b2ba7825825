import type { ItemDiscount } from '../cart/cartLine.ts';

/** One sold line, as the register books or parks it and as the service sends it back. Amounts are in Rappen. */
export interface OrderLine {
  /** Null: no catalogue product. */
  productId?: string | null;
  variantId?: string | null;
  categoryId?: string | null;
  productName: string;
  quantity: number;
  /** One unit with its add-ons and options, before any discount. */
  unitBasePriceCents?: number | null;
  lineSubtotalCents?: number | null;
  note?: string | null;
  optionsText?: string | null;
  course?: number | null;
  serialNumber?: string | null;
  measuredQty?: number | null;
  unit?: string | null;
  promotionId?: string | null;
  promotionName?: string | null;
  isGiftCardSale?: boolean;
  taxRateId?: string;
  taxRatePercent?: number | null;
  /** Only on a line with free items or a ticket promotion. */
  unitPriceCents?: number;

  /** From here on: added by the service. */
  id?: string;
  lineGrossCents?: number | null;
  lineTaxCents?: number | null;
  lineNetCents?: number | null;
  taxRateName?: string | null;
  refundedQuantity?: number | null;
  /** Taxed on the margin, so left out of tax breakdowns. */
  marginSchemeApplied?: boolean | null;
  itemDiscount?: ItemDiscount | null;
  overrideUnitCents?: number | null;
  ticketPromo?: unknown;
}
