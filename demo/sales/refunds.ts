// Goods come back: how much money goes where, and what the books say of it.
import type { FastifyInstance } from 'fastify';
import { sum, toFiveRappen } from '../goods/prices.ts';
import { creditCard, isCardClosed, isTopup } from '../guests/cardAccounts.ts';
import { giftCard } from '../guests/vouchers.ts';
import { Refusal } from '../requests/refusal.ts';
import type { Shop } from '../shop.ts';
import type { StaffMember } from '../staff/staff.ts';
import { takeBackGoods } from '../stock/stock.ts';
import type { Order, OrderLine, Payment } from './orderRecord.ts';
import { findOrder } from './orders.ts';
import { writeStorno } from './stornos.ts';

/**
 * What the register sends for a return. If cardRefunds is present, it lists what terminals have
 * already paid back; if it is absent, bookCards spreads the money over the card payments itself.
 */
interface RefundBody {
  items?: { itemId: string; quantity: number }[];
  reason?: string;
  refundMethod?: 'cash' | 'card' | 'customer_card';
  refundAsGiftcard?: boolean;
  discountScaleAck?: boolean;
  customer?: object;
  cardRefunds?: { paymentId: string; cents: number; provider: string | null; ref: string }[];
}

type Returned = { line: OrderLine; quantity: number }[];

const isCustomerCard = ({ paymentType }: Payment) => paymentType.code === 'CUSTOMER_CARD';
/**
 * Customer cards are ruled out first because their type is digital too and would otherwise count
 * as a terminal's card. A type that is neither cash nor digital counts only if the payment names a
 * terminal provider.
 */
const isCard = (payment: Payment) =>
  !isCustomerCard(payment) &&
  !payment.paymentType.isCash &&
  (!!payment.terminalProvider || payment.paymentType.isDigital);
/**
 * A payment that has never been refunded carries no refundedCents, which counts as 0.
 */
const leftOf = ({ amountCents, refundedCents = 0 }: Payment) => amountCents - refundedCents;

/** What is brought back, when the shop takes it back. */
function readReturned(staff: StaffMember, order: Order, { items = [] }: RefundBody): Returned {
  if (staff.role !== 'RESTAURANT_OWNER' && !staff.permissions['pos.refund']) throw new Refusal(403, 'no_permission');
  // PARTIALLY_REFUNDED is not in the list, so an order can come back in several parts.
  if (order.paymentStatus !== 'BEZAHLT' || ['CANCELLED', 'REFUNDED'].includes(order.status))
    throw new Refusal(409, 'order_not_refundable');
  // Any top-up line blocks the return unless uncreditedTopups covers all of them. Without that
  // count even one top-up is too many.
  const topups = order.items.filter(isTopup).length;
  if (topups > (order.uncreditedTopups ?? 0)) throw new Refusal(409, 'customer_card_topup_not_refundable');
  // One sold gift card blocks the whole order, even if only other lines are brought back. Top-ups
  // are left out because the check above has judged them.
  if (order.items.some((line) => line.isGiftCardSale && !isTopup(line)))
    throw new Refusal(409, 'giftcard_sale_not_refundable');
  if (!items.length) throw new Refusal(400, 'items_required');
  return items.map(({ itemId, quantity }) => {
    const line = order.items.find(({ id }) => id === itemId);
    // Of 3 pieces with 1 already returned, 2 pass and 3 are refused. Written as !(quantity > 0),
    // the test also catches a missing quantity.
    if (!line || !(quantity > 0) || quantity > line.quantity - line.refundedQuantity)
      throw new Refusal(409, 'quantity_exceeds_refundable', { itemId });
    return { line, quantity };
  });
}

/** What goes back for them. With the last piece goes all that is left, so that the parts add up to the bill. */
function refundOf(order: Order, returned: Returned): number {
  // Works from the refund counts on the order and its lines, so it must run before bookRefund
  // raises them.
  const left = order.totalCents - order.refundedCents;
  const pieces = (lines: { quantity: number }[]) => sum(lines.map(({ quantity }) => quantity));
  const open = pieces(order.items) - sum(order.items.map(({ refundedQuantity }) => refundedQuantity));
  // Parts are rounded, so the last return takes the remainder instead of its own share. If 670 of
  // a bill of 1000 has gone back, it gets 330.
  if (pieces(returned) >= open) return left;
  const gross = sum(returned.map(({ line, quantity }) => (line.lineGrossCents / line.quantity) * quantity));
  // Scaling by total over gross shares out the order's discount: at 2000 gross and 1800 total, a
  // piece of 500 gives 450 before rounding. Since bookSale takes redeemed points off totalCents,
  // they bring no money back. The minimum keeps rounding from exceeding what is left.
  return Math.min(left, toFiveRappen((gross * order.totalCents) / order.totalGrossCents));
}

/** Cards first, each up to what it paid; the drawer gives the rest. */
function planOf(order: Order, refundCents: number) {
  // Only plans and changes nothing. A refund of 5000 against cards with 3000 and 1000 left gives
  // two steps and a cash rest of 1000.
  const cardLegs = order.payments.filter(isCard);
  let restCents = refundCents;
  const cardSteps = cardLegs.flatMap((payment) => {
    const cents = Math.min(leftOf(payment), restCents);
    restCents -= cents;
    const { id: paymentId, terminalProvider: provider, terminalRef, reference, cardLast4, amountCents } = payment;
    const about = { paymentId, provider, terminalRef, reference, cardLast4, paymentTypeName: payment.paymentType.name };
    // Cards that get nothing drop out of the steps but stay in cardLegs. fullLeg compares with the
    // amount first paid, so a card that was partly refunded before can't be a full leg any more.
    return cents > 0 ? { ...about, legAmountCents: amountCents, cents, fullLeg: cents === amountCents } : [];
  });
  return { refundPlan: 1, orderId: order.id, refundCents, cashRestCents: restCents, cardSteps, cardLegs };
}

/**
 * Fills the payments in their order, each up to what is left on it, and returns what found a
 * place. That can be less than cents: 3000 asked of a payment with 2000 left returns 2000, and the
 * caller settles the rest. Customer cards also get their part credited to the account.
 */
function giveBack(shop: Shop, payments: Payment[], cents: number): number {
  let rest = cents;
  for (const payment of payments) {
    const part = Math.min(leftOf(payment), rest);
    payment.refundedCents = (payment.refundedCents ?? 0) + part;
    if (isCustomerCard(payment)) creditCard(shop, payment, part);
    rest -= part;
  }
  return cents - rest;
}

/** What went back to cards at their terminals. It has happened, so it is only checked. */
function bookCards(shop: Shop, order: Order, { cardRefunds }: RefundBody, refundCents: number): number {
  if (!cardRefunds) return giveBack(shop, order.payments.filter(isCard), refundCents);
  // The whole report is checked before giveBack touches a payment, so a refused report leaves the
  // payments as they were.
  for (const { paymentId, cents } of cardRefunds) {
    const payment = order.payments.find(({ id }) => id === paymentId);
    if (!payment || !isCard(payment) || cents > leftOf(payment)) throw new Refusal(409, 'card_refund_exceeds_payment');
  }
  // Less than the refund is allowed; bookRefund treats the difference as cash.
  if (sum(cardRefunds.map(({ cents }) => cents)) > refundCents) throw new Refusal(409, 'card_refund_exceeds_refund');
  return sum(
    cardRefunds.map(({ paymentId, cents }) =>
      giveBack(
        shop,
        order.payments.filter(({ id }) => id === paymentId),
        cents,
      ),
    ),
  );
}

function bookRefund(shop: Shop, staff: StaffMember, order: Order, body: RefundBody) {
  const { refundMethod = 'cash', refundAsGiftcard, cardRefunds, customer, reason = '' } = body;
  // What a card has got is back already, whatever the day.
  if (shop.lock.lockReason === 'DAY_CLOSE' && refundMethod !== 'card')
    throw new Refusal(423, 'register_locked', { lockReason: shop.lock.lockReason });
  const returned = readReturned(staff, order, body);
  // Fixed before any booking, because the steps below change the very counts it is worked out
  // from.
  const refundCents = refundOf(order, returned);
  // Customer cards whose account is closed are left out, so they neither receive money nor force
  // the refund onto a card below.
  const customerCards = order.payments.filter((payment) => isCustomerCard(payment) && !isCardClosed(shop, payment));
  const hasClosedCard = order.payments.some((payment) => isCardClosed(shop, payment));
  if (refundMethod === 'customer_card' && hasClosedCard) throw new Refusal(404, 'card_account_not_found');
  const cardRefundableCents = sum(customerCards.map(leftOf));
  // While an open customer card still has money to get back, no other method is accepted. For a
  // total of 5000 with 2000 left on the card, the answer names 2000 and 3000.
  if (cardRefundableCents > 0 && refundMethod !== 'customer_card')
    throw new Refusal(409, 'customer_card_refund_required', {
      cardRefundableCents,
      otherRefundableCents: order.totalCents - order.refundedCents - cardRefundableCents,
    });

  const cardRefundCents = refundMethod === 'card' ? bookCards(shop, order, body, refundCents) : 0;
  const refundedCents = refundMethod === 'customer_card' ? giveBack(shop, customerCards, refundCents) : 0;
  // What the cards did not take comes out of the drawer: a refund of 5000 with 4000 on cards
  // leaves 1000. With the method cash both card amounts are 0, so the drawer gives it all, unless
  // a gift card is wanted.
  const cashRefundCents = refundAsGiftcard ? 0 : refundCents - cardRefundCents - refundedCents;
  const at = new Date(shop.now()).toISOString();
  if (cashRefundCents)
    shop.cashBook.push({ at, amountCents: -cashRefundCents, reason: `Retoure ${order.orderNumber}` });
  const code = `GS-${shop.id().slice(0, 8).toUpperCase()}`;
  if (refundAsGiftcard) shop.vouchers.push(giftCard(code, refundCents, order.id));

  // Gets the lines as they were before this return is counted on them.
  takeBackGoods(shop, order, returned, staff.name);
  for (const { line, quantity } of returned) line.refundedQuantity += quantity;
  order.refundedCents += refundCents;
  // Has to follow the loop that raises refundedQuantity, or the last piece would still look open
  // and the order would stay PARTIALLY_REFUNDED.
  const isFullRefund = order.items.every(({ quantity, refundedQuantity }) => refundedQuantity >= quantity);
  Object.assign(order, { status: isFullRefund ? 'REFUNDED' : 'PARTIALLY_REFUNDED', updatedAt: at });
  shop.events.emit('order:updated', { order });
  // The item amounts are shares of the line's gross, before the order's discount, so they can add
  // up to more than refundCents. One piece of three for 2000 is written as 667.
  const storno = writeStorno(shop, staff, order, {
    reason,
    items: returned.map(({ line, quantity }) => ({
      quantity,
      productName: line.productName,
      lineGrossCents: Math.round((line.lineGrossCents / line.quantity) * quantity),
      taxRatePercent: line.taxRatePercent,
      marginSchemeApplied: line.marginSchemeApplied,
    })),
    refundCents,
    isFullRefund,
    refundMethod: refundAsGiftcard
      ? 'Gutschein'
      : { cash: 'Bar', card: 'Karte', customer_card: 'Kundenkarte' }[refundMethod],
    ...(cardRefunds && { cardSplitVersion: 1, cardRefundCents, cashRefundCents }),
    ...(customer && { customer }),
  });
  return {
    storno,
    refundCents,
    cashRefundCents,
    ...(refundAsGiftcard && { giftCard: { code, amountCents: refundCents, orderId: order.id } }),
    ...(cardRefunds && { cardSplit: true, cardRefundCents }),
    ...(refundMethod === 'customer_card' && { customerCardRefund: { refundedCents } }),
  };
}

export function serveRefunds(app: FastifyInstance, shop: Shop): void {
  type Refund = { Params: { id: string }; Body: RefundBody };
  app.post<Refund>('/pos/orders/:id/refund-plan', ({ params, body = {}, staff }, reply) => {
    // With plans switched off, the route answers like one that doesn't exist.
    if (!shop.refundRules.plans) return reply.callNotFound();
    const order = findOrder(shop, params.id);
    // Uses the same checks and the same sum as the booking, so plan and refund agree as long as
    // the order doesn't change in between.
    return planOf(order, refundOf(order, readReturned(staff, order, body)));
  });
  app.post<Refund>('/pos/orders/:id/refund', ({ params, body = {}, staff }) =>
    bookRefund(shop, staff, findOrder(shop, params.id), body),
  );

  app.post<{ Body: { transactionId?: string; amountCents?: number; externalId?: string } }>(
    '/pos/postfinance/refund',
    ({ body: { transactionId = '', amountCents = 0, externalId = '' } }) => {
      // externalId makes a repeated request harmless: it gets the first refund back and adds none.
      // A FAILED one doesn't count, so it can be tried again under the same id.
      const known = shop.postfinanceRefunds.find(
        (refund) => refund.externalId === externalId && refund.state !== 'FAILED',
      );
      if (known) return known;
      if (!/^\d+$/.test(transactionId) || !(amountCents > 0)) throw new Refusal(400, 'invalid_request');
      const state = shop.refundRules.postfinanceState;
      const refund = {
        refundId: `PFR-${shop.postfinanceRefunds.length + 1}`,
        externalId,
        transactionId,
        amountCents,
        state,
      };
      // Refunds stay in the list whatever their state, which keeps the ids counted from its length
      // distinct.
      shop.postfinanceRefunds.push(refund);
      return refund;
    },
  );
}
