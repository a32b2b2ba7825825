import { lastKnownTicket } from '../../cart/loaded/loadedTicketBase.ts';
import type { CartStore } from '../../cart/store/cartActions.ts';
import { cartHolds } from '../../cart/store/cartState.ts';
import { lineTaxes } from '../../cart/store/cartTotals.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { serviceNow } from '../../service/serviceClock.ts';
import { useFeaturesStore } from '../../shop/featuresStore.ts';
import type { NewOrderBody } from './newOrderBody.ts';

/**
 * The sale as this register knows it, in the form in which the service would send it: enough for a receipt while nobody
 * can ask the service. Only a ticket that was open before has an id and a number: the service gives them.
 */
export function soldOrderOf(
  cart: CartStore,
  body: NewOrderBody,
  nameOfType: (paymentTypeId: string) => string | undefined,
): OrderRecord {
  const { fulfillmentType, tableNumber, customerName, customerPhone, deliveryAddress, note, items, payments } = body;
  const pointsCents = body.vPointsRedeem?.amountCents ?? 0;
  const taxes = lineTaxes(cart, useFeaturesStore.getState().features.taxExempt);
  const ticket = cartHolds(cart, 'part') ? undefined : cart;
  const { referenceNumber, orderNumber } = lastKnownTicket(ticket?.loadedTicketId ?? null) ?? {};
  return {
    id: ticket?.loadedTicketId ?? '',
    ticketNumber: ticket?.loadedTicketNumber ?? null,
    referenceNumber: referenceNumber ?? null,
    orderNumber: orderNumber ?? null,
    createdAt: new Date(serviceNow()).toISOString(),
    fulfillmentType,
    tableNumber,
    customerName,
    customerPhone,
    deliveryAddress,
    businessCustomer: cart.businessCustomer,
    note,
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
    totalCents: Math.max(0, body.totalCents - pointsCents),
    tipCents: body.tipCents,
    paymentMethod: body.invoicePayment ? 'invoice' : null,
    payments: payments.map((payment) => ({
      ...payment,
      paymentType: { id: payment.paymentTypeId, name: nameOfType(payment.paymentTypeId) },
    })),
  };
}
