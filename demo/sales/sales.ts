/*
 * Books new sales from a register and takes payment for orders that already exist. bookSale fills
 * an empty order, prices its lines, compares the register's sums with the shop's and only then
 * reads the money; order number, points, payments and the entry in shop.orders follow. Both ways
 * to pay ask lockNotice first and carry its notice into the answer. The order of the steps
 * matters, since the payments are held against totals that the earlier steps have put on the
 * order.
 */
import type { FastifyInstance } from 'fastify';
import { agreedPrice, priceLine, totalOrder, wholeNumber } from '../goods/prices.ts';
import { linkAppointments } from '../guests/appointments.ts';
import { moveOnCards, spendHolds } from '../guests/cardAccounts.ts';
import { settleTab } from '../guests/cardTabs.ts';
import { type PointsRedeem, readPoints } from '../guests/points.ts';
import { readVoucher } from '../guests/vouchers.ts';
import { type Caller, callerOf } from '../requests/caller.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import { takeSoldGoods } from '../stock/stock.ts';
import type { Order, SentLine } from './orderRecord.ts';
import { addPayments, asTold, dueCents, emptyOrder, findOrder, isPaidFor, nextNumber, orderFor } from './orders.ts';
import { clampPayments, readPayments, redeemDeposits, type SentPayment } from './payments.ts';

/**
 * The sums are optional in the type only: compareSums refuses a sale that lacks subtotalCents,
 * taxCents or totalCents.
 */
export interface SaleBody {
  clientId?: string;
  fulfillmentType?: string;
  tableNumber?: string | null;
  customerName?: string | null;
  customerPhone?: string | null;
  deliveryAddress?: string | null;
  posContactId?: string;
  businessCustomerId?: string | null;
  note?: string | null;
  items?: SentLine[];
  subtotalCents?: number;
  taxCents?: number;
  totalCents?: number;
  discountCents?: number;
  tipCents?: number;
  couponCode?: string;
  vPointsRedeem?: PointsRedeem;
  payments?: SentPayment[];
  invoicePayment?: boolean;
  invoicePosContactId?: string;
  zeroTotalAck?: boolean;
  fromSplitTicketId?: string;
  appointmentIds?: string[];
}

/**
 * A locked register books nothing new. Money that nobody can give back any more is booked all the same: a charged
 * card, or a sale made while the service was out of reach. The answer then says so.
 */
export function lockNotice(shop: Shop, { replay }: Caller, payments: SentPayment[] = []): object {
  const { locked, lockReason } = shop.lock;
  if (!locked) return {};
  // A capture time or a terminal reference marks money already taken. During DAY_CLOSE a live cash
  // sale is refused with 423, while the same sale with a terminalRef is booked with a notice.
  const taken = payments.some(({ capturedAt, terminalRef }) => capturedAt || terminalRef);
  if (taken || (payments.length && replay)) return { registerLockBooking: { lockReason } };
  // A replay without payments, such as one on invoice, passes during a pause, and no notice goes
  // with it.
  if (lockReason === 'PAUSE' && replay) return {};
  throw new Refusal(423, 'register_locked', { lockReason });
}

/** Compares what the register worked out with the shop's own sums. */
function compareSums(shop: Shop, body: SaleBody, order: Order): ReturnType<typeof totalOrder> {
  const customer = shop.businessCustomers.find(({ id }) => id === body.businessCustomerId);
  const own = totalOrder(shop, order);
  // A customer's own discount leaves out the lines that are sold at the customer's own price.
  const withCustomerPrices = totalOrder(
    shop,
    order,
    (line) => customer?.discountOnCustomerPrices === false && agreedPrice(customer, line) !== undefined,
  );
  // Two ways of giving the discount are accepted, and the tax sent tells which one the register
  // used. If neither fits, the shop's own sums are the measure.
  const expected = [own, withCustomerPrices].find(({ totalTaxCents }) => totalTaxCents === body.taxCents) ?? own;
  const sums = {
    subtotalCents: expected.totalGrossCents,
    taxCents: expected.totalTaxCents,
    totalCents: expected.totalCents,
  };
  // All three sums must match to the cent, and a missing one counts as wrong. The answer lists
  // only those that differ: 1800 sent for a total of 1850 gives totalCents 1850.
  const wrong = Object.entries(sums).filter(([name, cents]) => body[name as keyof typeof sums] !== cents);
  if (wrong.length) throw new Refusal(400, 'amounts_mismatch', { expected: Object.fromEntries(wrong) });
  return expected;
}

export function bookSale(shop: Shop, caller: Caller, body: SaleBody) {
  const { staff, replay } = caller;
  // A sale sent twice under one clientId is booked once. This comes before the lock, so a register
  // that missed the first answer still gets its order after the register was locked.
  const known = body.clientId && shop.orders.find(({ clientId }) => clientId === body.clientId);
  if (known) return orderFor(shop, staff, known);

  const notice = lockNotice(shop, caller, body.payments);
  if (!body.items?.length) throw new Refusal(400, 'items_required');
  const order = emptyOrder(shop, 'POS_WALKIN');
  // An unknown customer is not refused here; the sale goes on without one. Only an invoice
  // insists, in refuseCombinations.
  const businessCustomer = shop.businessCustomers.find(({ id }) => id === body.businessCustomerId);
  Object.assign(order, {
    clientId: body.clientId,
    status: 'COMPLETED',
    fulfillmentType: body.fulfillmentType ?? 'PICKUP',
    tableNumber: body.tableNumber ?? null,
    customerName: body.customerName ?? null,
    customerPhone: body.customerPhone ?? null,
    deliveryAddress: body.deliveryAddress ?? null,
    posContactId: body.posContactId,
    note: body.note ?? null,
    couponCode: body.couponCode,
    businessCustomerId: businessCustomer?.id,
    businessCustomer,
    fromSplitTicketId: body.fromSplitTicketId,
    staffName: staff.name,
    discountCents: wholeNumber(body.discountCents ?? 0, 'discountCents'),
  });
  const customers = businessCustomer ? [businessCustomer] : [];
  // The spread copies the order as it stands, so the fields above must be set before this line.
  const rules = { ...order, customers, keepPrices: replay || body.fromSplitTicketId !== undefined };
  order.items = body.items.map((line) => priceLine(shop, line, rules));
  // Reads the promotions off the priced lines, so it can't move above the pricing.
  refuseCombinations(shop, body, order);
  Object.assign(order, compareSums(shop, body, order));

  const payments = readPayments(shop, caller, body.payments);
  const { pointsCents, redeemPoints } = readPoints(shop, body);
  const { redeemVoucher } = readVoucher(shop, body.couponCode, order);
  // Points can exceed the bill: 2300 against 2000 leaves 0 due, not -300. The name hides the
  // imported dueCents function inside bookSale.
  const dueCents = Math.max(0, order.totalCents - pointsCents);
  // clampPayments refuses an empty list even at 0 due, so a sale paid wholly with points has to go
  // round it. If payments are sent as well, they are still clamped.
  const costsNothing = body.zeroTotalAck || (pointsCents && !dueCents && !payments.length);
  const clamped = body.invoicePayment || costsNothing ? {} : clampPayments(payments, dueCents);
  if (body.zeroTotalAck && order.totalCents) throw new Refusal(400, 'payments_required');

  // Drawn after the checks above, so a sale refused by them uses up no number.
  order.orderNumber = nextNumber(shop, 'POS');
  // With 2300 in points on a total of 2000, 2000 are redeemed, 300 become the tip and the total
  // drops to 0. The cap uses the total before it is lowered, so these lines must keep their order.
  order.vPointsRedeemedCents = Math.min(pointsCents, order.totalCents);
  // Points that are more than the goods pay for the tip.
  order.tipCents = pointsCents - order.vPointsRedeemedCents;
  order.totalCents -= order.vPointsRedeemedCents;
  addPayments(shop, order, payments);
  redeemDeposits(shop, payments);
  // Comes after addPayments, so the open state of an invoice is what stays on the order.
  if (body.invoicePayment) {
    const tipCents = wholeNumber(body.tipCents ?? 0, 'tipCents');
    Object.assign(order, { paymentMethod: 'invoice', paymentStatus: 'OFFEN', tipCents });
    takeSoldGoods(shop, order);
  }
  shop.orders.push(order);
  if (shop.habits.tellsOfSales === 'yes') shop.events.emit('order:new', { order: asTold(shop, order) });
  // The parts are worked out from top to bottom, and a later one wins where names meet. Points and
  // voucher, read further up, are redeemed only here, so a sale refused before this point redeems
  // neither. An invoice number is drawn only for an invoice.
  return {
    ...orderFor(shop, staff, order),
    ...notice,
    ...clamped,
    ...moveOnCards(shop, staff, order),
    ...redeemPoints(),
    ...redeemVoucher(),
    ...(body.invoicePayment && { invoice: { invoiceNumber: nextNumber(shop, 'RE') } }),
    ...linkAppointments(shop, order, body.appointmentIds),
  };
}

export function serveSales(app: FastifyInstance, shop: Shop): void {
  // A missing body becomes an empty sale, which gets a proper refusal instead of a crash.
  app.post<{ Body: SaleBody }>('/pos/orders', (request) => bookSale(shop, callerOf(request), request.body ?? {}));

  // An online order that is paid at the till. Its amount is the one that the shop reports as payable.
  app.post<{ Params: { id: string }; Body: { payments?: SentPayment[] } }>('/pos/orders/:id/pay', (request) => {
    const order = findOrder(shop, request.params.id);
    const notice = lockNotice(shop, callerOf(request), request.body?.payments);
    if (['CANCELLED', 'REJECTED', 'REFUNDED'].includes(order.status)) throw new Refusal(409, 'order_closed');
    if (isPaidFor(order)) throw new Refusal(409, 'already_paid');
    const payments = readPayments(shop, callerOf(request), request.body?.payments);
    // Here dueCents is the imported function, so the amount comes from the stored order and not
    // from the request.
    const clamped = clampPayments(payments, dueCents(order));
    addPayments(shop, order, payments);
    settleTab(shop, order);
    shop.events.emit('order:updated', { order });
    return { ...orderFor(shop, request.staff, order), ...notice, ...clamped, ...spendHolds(shop, payments) };
  });
}

function refuseCombinations(shop: Shop, body: SaleBody, order: Order): void {
  // A promotion the shop doesn't know is not a free item, so a voucher is refused along with it.
  const isFreeItem = (id: string) => shop.promotions.find((each) => each.id === id)?.discountType === 'FREE_ITEM';
  const promotions = order.items.flatMap(({ promotionId }) => promotionId ?? []);
  // Free items go with a voucher, but with no discount that staff have given.
  if (body.couponCode && !promotions.every(isFreeItem)) throw new Refusal(400, 'promotion_no_voucher');
  // Promotions and a staff discount exclude each other only without a voucher. With no promotions
  // at all, both checks let the sale pass.
  if (!body.couponCode && promotions.length && order.discountCents) throw new Refusal(400, 'promotion_no_stacking');
  if (!body.invoicePayment) return;
  // For an invoice, a contact that is named decides alone: if it is unknown the sale ends in a
  // 404, even if the business customer exists.
  if (body.invoicePosContactId) {
    if (shop.contacts.some(({ id }) => id === body.invoicePosContactId)) return;
    throw new Refusal(404, 'invoice_contact_not_found');
  }
  if (!shop.businessCustomers.some(({ id }) => id === body.businessCustomerId))
    throw new Refusal(400, 'business_customer_required');
}
