import { create } from 'zustand';
import type { SaleSuccessInfo } from '../saleSuccess.ts';
import type { SaleDrawer } from './saleDrawer.ts';

/** What the checkout notes of the cart right before the payment, since the booking empties it. */
export interface SaleNote {
  businessCustomerName: string | null;
  /** The guest takes a pager along, where the register offers them. */
  pagerApplies: boolean;
  pagerEnabled: boolean;
  /** The ticket of which a guest pays his part. */
  splitParentId: string | null;
}

/** A booked sale with all that its papers need: the next one may be booked before they are out. */
export interface AfterSale extends SaleNote, SaleSuccessInfo {
  orderId: string;
  drawer: SaleDrawer;
  /** Ends once it is known which pager the guest takes along, if any. */
  pager: Promise<void>;
  endPager: () => void;
}

/** What is asked and offered after a sale, one at a time. */
type AfterSaleStep = 'stamps' | 'pager' | 'receipt';

interface AfterSaleState extends SaleNote {
  /** Whether the location's loyalty programme runs. */
  loyaltyActive: boolean;
  /** The sale that stands in the place of the cart until the next one begins. */
  sale: AfterSale | null;
  step: AfterSaleStep;
  /** Its receipt came out at least once. */
  receiptPrinted: boolean;
  /** Its receipt is on its way to the printer. */
  isPrinting: boolean;
}

export const useAfterSaleStore = create<AfterSaleState>(() => ({
  businessCustomerName: null,
  pagerApplies: false,
  pagerEnabled: false,
  splitParentId: null,
  loyaltyActive: false,
  sale: null,
  step: 'receipt',
  receiptPrinted: false,
  isPrinting: false,
}));
