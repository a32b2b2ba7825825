import { create } from 'zustand';
import type { SaleSuccessInfo } from '../saleSuccess.ts';
import type { SaleDrawer } from './saleDrawer.ts';

/** What the checkout notes of the cart right before the payment, since the booking empties it. */
export interface SaleNote {
  businessCustomerName: string | null;
  /** The guest takes a pager along, where the register offers them. */
  pagerApplies: boolean;
  pagerEnabled: boolean;
  paidSplitPart: boolean;
  /** The ticket that the split part was taken from. */
  splitParentId: string | null;
}

interface AfterSaleState extends SaleNote {
  /** Whether the location's loyalty programme runs. */
  loyaltyActive: boolean;
  /** The sale that was booked last, until its receipt options close, and its drawer. */
  sale: SaleSuccessInfo | null;
  drawer: SaleDrawer | null;
  /** The ticket of which this sale was a part: its other guests pay next. */
  sharedTicketId: string | null;
  /** Its receipt came out at least once. */
  receiptPrinted: boolean;
  /** Its receipt is on its way to the printer. */
  isPrinting: boolean;
  /** The dialogs that follow a sale, one at a time; each shows while it is set. */
  stampPrompt: { orderId: string; items: SaleSuccessInfo['stampItems'] | null } | null;
  pagerPrompt: { orderId: string } | null;
  receiptOrderId: string | null;
}

export const useAfterSaleStore = create<AfterSaleState>(() => ({
  businessCustomerName: null,
  pagerApplies: false,
  pagerEnabled: false,
  paidSplitPart: false,
  splitParentId: null,
  loyaltyActive: false,
  sale: null,
  drawer: null,
  sharedTicketId: null,
  receiptPrinted: false,
  isPrinting: false,
  stampPrompt: null,
  pagerPrompt: null,
  receiptOrderId: null,
}));
