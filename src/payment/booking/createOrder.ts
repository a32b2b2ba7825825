import type { PaymentAmounts } from '../paying/paymentAmounts.ts';
import type { ChargedCard, PaymentLeg } from '../paymentLegs.ts';
import type { PaymentType } from '../paymentType.ts';
import type { SaleSuccessInfo } from '../saleSuccess.ts';

/** How a sale was paid, fixed before the first request: what changes on the screen afterwards no longer counts. */
export interface PaidSale {
  /** Null only for an invoice. */
  selectedType: PaymentType | null;
  isSplitMode: boolean;
  /** The collected legs, a deposit first. */
  paidSplitLegs: PaymentLeg[];
  amounts: PaymentAmounts;
  /** The charge that is booked with this sale. */
  card?: ChargedCard;
  /** What the cash recycler took in, and the number of its transaction. */
  recycler?: { givenCents: number; seqNo: string };
  invoice?: true;
  /** An external terminal has charged the rest after the legs. */
  extSplitFinal?: true;
  onSuccess: (orderId: string, info: SaleSuccessInfo) => void;
}

/**
 * Books the sale in the cart and does what follows a booking. False: nothing was booked, since no payment type is
 * selected. It fails when the sale cannot be booked. The idempotency key of its requests is `bookingKey` of the payment
 * store. Sales cannot be booked yet.
 */
export async function createOrder(_sale: PaidSale): Promise<boolean> {
  throw new Error('Sales cannot be booked yet.');
}
