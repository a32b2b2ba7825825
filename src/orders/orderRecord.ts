import type { OrderLine } from '../payment/orderLine.ts';

/**
 * An order, ticket or receipt as the service sends it. The register never builds one; any field may be absent. Amounts
 * are in Rappen, times are ISO texts.
 */
export interface OrderRecord {
  id: string;
  orderNumber?: string | null;
  /** The ticket under which a register sale is kept open or was paid. */
  ticketNumber?: string | null;
  /** Where present, the number shown to staff and customers. */
  referenceNumber?: string | null;

  /** "WEB" (also when absent), "ONLINE", "QR", "KIOSK", or a register source beginning "POS". */
  source?: string | null;
  status?: string | null;
  /** "SAVED": parked and open; "PAID"; absent on orders that are no tickets. */
  ticketStatus?: string | null;
  /** "BEZAHLT": paid. */
  paymentStatus?: string | null;
  /** "CAPTURED", "AUTHORIZED", "REFUNDED", "PARTIALLY_REFUNDED" or "FAILED". */
  paymentState?: string | null;
  paymentMethod?: string | null;
  /** Present once an online card payment went through. */
  paymentIntentId?: string | null;
  amountPaidCents?: number | null;
  paidAt?: string | null;

  fulfillmentType?: string | null;
  /** "-": no table; "P" and digits: a pager. */
  tableNumber?: string | null;
  customerName?: string | null;
  customerPhone?: string | null;
  deliveryAddress?: string | null;
  note?: string | null;
  businessCustomerId?: string | null;
  businessCustomer?: {
    companyName?: string | null;
    vatId?: string | null;
    contactName?: string | null;
    street?: string | null;
    postalCode?: string | null;
    city?: string | null;
  } | null;
  reservationId?: string | null;
  staffName?: string | null;
  servedById?: string | null;
  servedByName?: string | null;
  servedByMe?: boolean | null;
  canServe?: boolean | null;
  priority?: string | null;

  createdAt?: string | null;
  updatedAt?: string | null;
  scheduledFor?: string | null;
  isScheduled?: boolean | null;
  estimatedMinutes?: number | null;
  estimatedReadyAt?: string | null;
  cancelledAt?: string | null;
  cancelledBy?: string | null;
  ticketSavedAt?: string | null;
  ticketPaidAt?: string | null;

  totalCents?: number | null;
  totalGrossCents?: number | null;
  totalTaxCents?: number | null;
  discountCents?: number | null;
  couponCode?: string | null;
  roundingCents?: number | null;
  serviceFeeCents?: number | null;
  deliveryFeeCents?: number | null;
  tipCents?: number | null;
  vPointsRedeemedCents?: number | null;
  refundedCents?: number | null;
  /** What is still to be paid; `readPayable` reads it. */
  payable?: unknown;

  firedCourses?: number[] | null;
  heldCourses?: number[] | null;
  items?: OrderLine[] | null;
  payments?: OrderPayment[] | null;
}

export interface OrderPayment {
  /** Beginning "virtual-": no real payment. */
  id?: string;
  amountCents?: number | null;
  tipCents?: number | null;
  givenCents?: number | null;
  paymentTypeId?: string | null;
  paymentType?: {
    id: string;
    name: string;
    code?: string | null;
    isCash?: boolean | null;
    isDigital?: boolean | null;
  } | null;
  terminalProvider?: string | null;
  terminalRef?: string | null;
  reference?: string | null;
  cardLast4?: string | null;
  cashierUserId?: string | null;
  createdAt?: string | null;
  /** True: no real payment. */
  _virtual?: boolean | null;
}

/** Whether money really came in by this payment. */
export const isRealPayment = ({ id, _virtual }: OrderPayment): boolean =>
  _virtual !== true && !String(id ?? '').startsWith('virtual-');
