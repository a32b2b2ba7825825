import type { CustomerCardLine } from '../loyalty/customerCardReceiptRows.ts';

/** What a booked sale hands to the steps after it. */
export interface SaleSuccessInfo {
  /** The cart named who collects the loyalty stamp. */
  stampGiven: boolean;
  stampItems: { categoryId: string | null; quantity: number }[];
  customerCardLines?: CustomerCardLine[];
  voucherRemainingCents?: number;
  invoiceNumber?: string;
  vPointsRedeemed?: { points: number; amountCents: number; newBalance: number };
  /** To hand back from cash. */
  changeCents?: number;
}
