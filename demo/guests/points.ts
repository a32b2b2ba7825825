/*
 * Lets customers pay with their points, one point for one cent. The balance route tells what can
 * be spent; readPoints checks a sale's wish and returns a function that takes the points off.
 * Checking and taking are apart, so a sale refused in between costs nothing.
 */
import type { FastifyInstance } from 'fastify';
import { wholeNumber } from '../goods/prices.ts';
import { Refusal } from '../requests/refusal.ts';
import type { SaleBody } from '../sales/sales.ts';
import type { Shop } from '../shop.ts';

export interface PointsRedeem {
  userId?: string;
  userNumber: string;
  amountCents: number;
}

export function servePoints(app: FastifyInstance, shop: Shop): void {
  app.get<{ Querystring: { userNumber?: string } }>('/pos/vpoints/balance', ({ query }) => {
    const customer = shop.loyalCustomers.find(({ number }) => number === query.userNumber);
    if (!customer) throw new Refusal(404, 'user_not_found');
    const { number, name, points } = customer;
    return { userId: `user-${number}`, name, vPointsBalance: points, maxRedeemCents: points };
  });
}

/** The points that pay for a sale, which the answer then takes off their account. Refuses what nobody has. */
export function readPoints(shop: Shop, { vPointsRedeem, couponCode, invoicePayment, items = [] }: SaleBody) {
  // The same shape as below, so a sale without points needs no special case.
  if (!vPointsRedeem) return { pointsCents: 0, redeemPoints: () => ({}) };
  if (couponCode || invoicePayment || items.some(({ isGiftCardSale }) => isGiftCardSale))
    throw new Refusal(400, 'vpoints_no_combo');
  const pointsCents = wholeNumber(vPointsRedeem.amountCents, 'amountCents');
  const customer = shop.loyalCustomers.find(({ number }) => number === vPointsRedeem.userNumber);
  // An unknown customer, an amount of zero or less and one above the balance all get the same
  // answer.
  if (!customer || pointsCents <= 0 || pointsCents > customer.points) throw new Refusal(400, 'vpoints_insufficient');
  // To be called once for a sale, as each call takes the points again. Paying 500 from 1250 leaves
  // 750.
  const redeemPoints = () => {
    customer.points -= pointsCents;
    return { vPointsRedeemed: { points: pointsCents, amountCents: pointsCents, newBalance: customer.points } };
  };
  return { pointsCents, redeemPoints };
}
