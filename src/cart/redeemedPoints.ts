import { wholeCents } from '../money.ts';

interface Redeeming {
  vPointsRedeem: { amountCents: number } | null;
  tipCents: number;
  getSettleTotalCents: () => number;
}

/** What a customer's points pay: no more than the sale costs by now, since nobody gives points back. */
export const redeemedPointsCents = (cart: Redeeming): number =>
  Math.min(
    wholeCents(cart.vPointsRedeem?.amountCents),
    Math.max(0, wholeCents(cart.getSettleTotalCents()) + wholeCents(cart.tipCents)),
  );
