import type { ChargedCard, PaymentLeg } from '../../cart/collected/paymentLegs.ts';
import type { PaymentType } from '../../shop/paymentType.ts';
import type { PaymentAmounts } from '../paying/paymentAmounts.ts';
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
  /** What the guest has got back already, since the legs were more than the sale. */
  returnedCents?: number;
  invoice?: true;
  /** An external terminal has charged the rest after the legs. */
  extSplitFinal?: true;
  onSuccess: (orderId: string, info: SaleSuccessInfo) => void;
}
