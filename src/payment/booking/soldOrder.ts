import type { CartStore } from '../../cart/store/cartActions.ts';
import { lineTaxes } from '../../cart/store/cartTotals.ts';
import { now } from '../../platform/clock.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import type { BookingPayment } from './bookingPayments.ts';

interface SoldFor {
  items: OrderLine[];
  payments: BookingPayment[];
  totalCents: number;
  tipCents: number;
  invoice?: true | undefined;
}

/**
 * The sale as this register knows it, in the form in which the service would send it: enough for a receipt while nobody
 * can ask the service. It has no id and no number, since only the service gives those.
 */
export function soldOrderOf(
  cart: CartStore,
  { items, payments, totalCents, tipCents, invoice }: SoldFor,
  nameOfType: (paymentTypeId: string) => string | undefined,
): OrderRecord {
  const { phoneCustomer, businessCustomer } = cart;
  const pointsCents = cart.vPointsRedeem?.amountCents ?? 0;
  const taxes = lineTaxes(cart, useFeaturesStore.getState().features.taxExempt);
  return {
    id: '',
    createdAt: new Date(now()).toISOString(),
    fulfillmentType: cart.fulfillmentType,
    tableNumber: cart.tableNumber || null,
    customerName: phoneCustomer?.name || cart.customer?.name || null,
    customerPhone: phoneCustomer?.phone || null,
    deliveryAddress: phoneCustomer?.address || null,
    businessCustomer,
    note: cart.note || null,
    items: items.map((line, index) => ({
      ...line,
      lineGrossCents: line.lineSubtotalCents,
      lineTaxCents: taxes[index]?.taxCents ?? 0,
      taxRatePercent: taxes[index]?.rate ?? 0,
      marginSchemeApplied: cart.items[index]?.product.marginScheme === true,
    })),
    totalGrossCents: cart.getSubtotalCents(),
    discountCents: cart.getDiscountCents(),
    couponCode: cart.voucherCode,
    roundingCents: cart.getRoundingDiffCents(),
    vPointsRedeemedCents: pointsCents,
    totalCents: Math.max(0, totalCents - pointsCents),
    tipCents,
    paymentMethod: invoice ? 'invoice' : null,
    payments: payments.map((payment) => ({
      ...payment,
      paymentType: { id: payment.paymentTypeId, name: nameOfType(payment.paymentTypeId) },
    })),
  };
}
