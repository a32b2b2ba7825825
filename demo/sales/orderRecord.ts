import type { PaymentType } from './paymentTypes.ts';

interface ItemDiscount {
  type: 'PERCENTAGE' | 'FIXED';
  value: number;
}

/** A line as a register sends it. */
export interface SentLine {
  productId?: string | null;
  variantId?: string;
  categoryId?: string;
  productName?: string;
  quantity?: number;
  measuredQty?: number;
  unit?: string;
  unitBasePriceCents?: number;
  lineSubtotalCents?: number;
  note?: string | null;
  optionsText?: string | null;
  course?: number | null;
  serialNumber?: string;
  promotionId?: string;
  promotionName?: string;
  itemDiscount?: ItemDiscount;
  overrideUnitCents?: number;
  isGiftCardSale?: boolean;
  taxRatePercent?: number;
}

export interface OrderLine extends SentLine {
  id: string;
  productName: string;
  quantity: number;
  unitBasePriceCents: number;
  /** What the line costs, with its own discount and before that of the order. */
  lineGrossCents: number;
  /** Net of the line: with the tax it makes the gross. */
  lineSubtotalCents: number;
  /** On what remains after the order's discount. */
  lineTaxCents: number;
  taxRatePercent: number;
  taxRateName: string;
  marginSchemeApplied: boolean;
  refundedQuantity: number;
}

export interface Payment {
  id: string;
  createdAt: string;
  cashierUserId: string;
  paymentTypeId: string;
  paymentType: PaymentType;
  amountCents: number;
  tipCents: number;
  /** What went back of it. */
  refundedCents?: number;
  givenCents?: number | null;
  reference?: string | null;
  terminalRef?: string | null;
  terminalProvider?: string | null;
  cardBrand?: string | null;
  cardLast4?: string | null;
  approvalCode?: string | null;
  closedIn?: string;
  capturedAt?: string | null;
  tenderCurrency?: string | null;
  tenderAmountCents?: number | null;
  fxRate?: number | null;
}

export interface Order {
  id: string;
  clientId?: string;
  orderNumber: string;
  ticketNumber?: string;
  referenceNumber?: string;
  source: 'WEB' | 'QR' | 'KIOSK' | 'POS' | 'POS_WALKIN' | 'POS_TICKET';
  status: string;
  ticketStatus?: 'SAVED' | 'PAID';
  paymentStatus?: 'BEZAHLT' | 'OFFEN';
  paymentMethod?: 'card' | 'at_store' | 'invoice';
  paymentState?: string;
  paymentIntentId?: string;
  fulfillmentType: string;
  tableNumber: string | null;
  customerName: string | null;
  customerPhone: string | null;
  deliveryAddress: string | null;
  note: string | null;
  businessCustomerId?: string;
  businessCustomer?: object;
  /** Who ordered by phone, in the card index. */
  posContactId?: string;
  customerCardTabId?: string;
  /** Top-ups that were paid and found their card closed. */
  uncreditedTopups?: number;
  reservationId?: string;
  fromSplitTicketId?: string;
  staffName?: string;
  servedById?: string;
  /** The register that saved the ticket last. */
  savedByDevice?: string;
  createdAt: string;
  updatedAt: string;
  scheduledFor?: string;
  estimatedMinutes?: number;
  estimatedReadyAt?: string;
  cancelledAt?: string;
  cancelledBy?: string;
  ticketSavedAt?: string;
  ticketPaidAt?: string;
  paidAt?: string;
  items: OrderLine[];
  totalGrossCents: number;
  discountCents: number;
  couponCode?: string;
  /** Paid with a customer's points. */
  vPointsRedeemedCents: number;
  roundingCents: number;
  /** To be paid in money, without tip. */
  totalCents: number;
  totalTaxCents: number;
  tipCents: number;
  amountPaidCents: number;
  refundedCents: number;
  firedCourses: number[];
  heldCourses: number[];
  payments: Payment[];
  /** Parts of the bill that were paid apart, by the key of their booking. */
  splitKeys?: string[];
  splitRefused?: number;
  /** The register day whose close has sealed it. */
  closedIn?: string;
}
