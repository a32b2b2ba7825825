import type { CartStore } from '../../cart/store/cartActions.ts';
import { cartHolds, type FulfillmentType } from '../../cart/store/cartState.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import type { OrderLine } from '../../service/orders/orderRecord.ts';
import { type BookingPayment, bookedLegs, bookingPaymentsOf } from './bookingPayments.ts';
import { orderLinesOf } from './orderLines.ts';
import type { PaidSale } from './paidSale.ts';

/**
 * A new sale as it is booked, but for its key. The payment of a ticket or a loaded order sends parts of it. A field
 * without value is left out, unless the service wants a null.
 */
export interface NewOrderBody {
  fulfillmentType: FulfillmentType;
  tableNumber: string | null;
  source: 'POS_WALKIN';
  customerName: string | null;
  customerPhone?: string | undefined;
  deliveryAddress?: string | null | undefined;
  posContactId?: string | undefined;
  businessCustomerId: string | null;
  items: OrderLine[];
  subtotalCents: number;
  taxCents: number;
  /** Without the tip. */
  totalCents: number;
  discountCents: number;
  couponCode?: string | undefined;
  tipCents: number;
  note: string | null;
  payments: BookingPayment[];
  invoicePayment?: true | undefined;
  invoicePosContactId?: string | undefined;
  /** It really costs nothing. */
  zeroTotalAck?: true | undefined;
  vPointsRedeem?: { userId?: string | undefined; userNumber: string; amountCents: number } | undefined;
  fromSplitTicketId?: string | undefined;
  appointmentIds?: string[] | undefined;
}

export function newOrderBody(
  cart: CartStore,
  sale: PaidSale,
  appointmentIds: string[] | undefined,
  t: Translate,
): NewOrderBody {
  const { phoneCustomer, businessCustomer, vPointsRedeem, fulfillmentType } = cart;
  const { grandTotalCents, pointsCents, settleTotalCents } = sale.amounts;
  const costsNothing = grandTotalCents === 0 && pointsCents === 0;
  const isFree = cartHolds(cart, 'newSale') && costsNothing && !bookedLegs(sale).length;
  const discountCents = cart.getDiscountCents();
  return {
    fulfillmentType,
    tableNumber: cart.tableNumber || null,
    source: 'POS_WALKIN',
    customerName: phoneCustomer?.name || cart.customer?.name || businessCustomer?.companyName || null,
    customerPhone: phoneCustomer?.phone || undefined,
    deliveryAddress: phoneCustomer && fulfillmentType === 'DELIVERY' ? phoneCustomer.address || null : undefined,
    posContactId: phoneCustomer?.posContactId || undefined,
    businessCustomerId: businessCustomer?.id ?? null,
    items: orderLinesOf(cart.items, t),
    subtotalCents: cart.getSubtotalCents(),
    taxCents: cart.getTaxCents(),
    totalCents: settleTotalCents,
    discountCents,
    couponCode: (discountCents > 0 && cart.voucherCode) || undefined,
    tipCents: cart.tipCents + (sale.card?.terminalTipSurplusCents ?? 0),
    note: cart.note || null,
    payments: isFree ? [] : bookingPaymentsOf(sale),
    invoicePayment: sale.invoice,
    invoicePosContactId: sale.invoice && !businessCustomer ? phoneCustomer?.posContactId : undefined,
    zeroTotalAck: (isFree && !sale.invoice) || undefined,
    vPointsRedeem: vPointsRedeem && pointsCents > 0 ? { ...vPointsRedeem, amountCents: pointsCents } : undefined,
    fromSplitTicketId: cart.splitOriginalTicketId ?? undefined,
    appointmentIds,
  };
}
