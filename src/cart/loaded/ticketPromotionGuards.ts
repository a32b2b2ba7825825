import { wholeNumberOf } from '../../money.ts';
import type { OrderLine, OrderRecord } from '../../service/orders/orderRecord.ts';
import { storedLineGrossCents } from '../../service/orders/payable.ts';
import type { CartLine } from '../lines/cartLine.ts';
import { isFreeItemPromotion } from '../promotions/freeItems.ts';
import { positiveCents } from '../promotions/promotionLines.ts';
import { usePromotionsStore } from '../promotions/promotionsStore.ts';

/*
 * The lines of a saved ticket keep the prices at which they were stored. Only where those were the plain prices may a
 * promotion that runs now reduce them.
 */

/** Whether the ticket is unpaid, without discount and adds up, so that its lines may take promotions. */
export function ticketAllowsLinePromotions(ticket: OrderRecord | null | undefined): boolean {
  if (!ticket?.id || !ticket.ticketNumber) return false;
  const { ticketStatus, businessCustomerId, discountCents, payments, items } = ticket;
  if (ticketStatus && ticketStatus !== 'SAVED') return false;
  if (businessCustomerId || wholeNumberOf(discountCents ?? 0) !== 0) return false;
  if (payments?.length || wholeNumberOf(ticket.amountPaidCents) || ticket.paymentIntentId) return false;
  if (ticket.paymentState === 'CAPTURED' || ticket.paymentState === 'AUTHORIZED') return false;
  if (!Array.isArray(items) || !items.length) return false;

  const totalCents = wholeNumberOf(ticket.totalCents);
  if (totalCents === null) return true;
  let sumCents = wholeNumberOf(ticket.roundingCents) ?? 0;
  for (const line of items) {
    const grossCents = storedLineGrossCents(line);
    if (grossCents === null) return false;
    sumCents += grossCents;
  }
  return sumCents === totalCents;
}

/** Whether a stored line was sold at exactly this unit amount, with nothing off. */
export function ticketLineIsPlain(line: OrderLine | null | undefined, unitCents: unknown, quantity: unknown): boolean {
  if (!line?.productId || (line.measuredQty ?? null) !== null) return false;
  if (line.itemDiscount || line.promotionId || Number(line.overrideUnitCents) > 0) return false;
  const unit = wholeNumberOf(unitCents) ?? 0;
  const units = wholeNumberOf(quantity) ?? 0;
  return unit > 0 && units > 0 && storedLineGrossCents(line) === unit * units;
}

/** What promotions take off the lines of loaded tickets. */
export const ticketPromoTotalCents = (lines: readonly CartLine[] | null | undefined): number =>
  (lines ?? []).reduce((sum, { ticketPromo }) => sum + positiveCents(ticketPromo?.discountCents), 0);

/** Whether a stored line got units free by a promotion that still runs: they are then granted anew. */
export const storedFreeItemPromoReference = (line: OrderLine | null | undefined): boolean =>
  usePromotionsStore
    .getState()
    .promotions.some((promotion) => promotion.id === line?.promotionId && isFreeItemPromotion(promotion));
