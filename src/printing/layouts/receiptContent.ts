import { CURRENCY, formatFrancs } from '../../money.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import type { LogoBitmap } from '../receiptLogo.ts';
import type { ReceiptSettings } from '../receiptSettings.ts';
import type { CustomerCardLine } from './customerCardReceiptRows.ts';

/** What a sale or its caller adds to a customer receipt. */
export interface ReceiptPrintOptions {
  /** Only the receipt right after the sale may open the drawer. */
  allowDrawer?: boolean;
  /** Printed when the order itself names no business customer. */
  businessCustomerName?: string | null;
  /** Who served; else the order's staff. */
  staffName?: string | null;
  /** When the sale was, on a receipt that is printed once more. */
  soldAt?: number;
  /** What is left on the redeemed voucher. */
  voucherRemainingCents?: number | null;
  /** The invoice on which the sale was booked. */
  invoiceNumber?: string | null;
  vPointsRedeemed?: { points: number; amountCents: number; newBalance: number } | null;
  customerCardLines?: CustomerCardLine[] | null;
  /** Both are read by the jobs that print an order on several printers. */
  skipKitchen?: boolean;
  skipReceipt?: boolean;
}

/** All that a customer receipt is made of. */
export interface ReceiptContent {
  order: OrderRecord;
  businessName: string;
  address: string;
  phone: string;
  settings: ReceiptSettings;
  options: ReceiptPrintOptions;
  logo: LogoBitmap | null;
  printedAt: Date;
  /** The printer opens the drawer. */
  kickDrawer: boolean;
}

export const receiptMoney = ({ settings }: Pick<ReceiptContent, 'settings'>, cents: number): string =>
  `${settings.currencyCode || CURRENCY} ${formatFrancs(cents)}`;
