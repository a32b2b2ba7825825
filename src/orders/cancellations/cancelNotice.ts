import { fieldsOf, isRecord, textOf } from '../../platform/outsideData.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { isPaidInShop } from '../../service/orders/payable.ts';
import { isScheduledOrder } from '../../service/orders/scheduledOrder.ts';
import { bonOrderNumber } from './cancelRules.ts';

/** What the popup tells of an order that its customer has cancelled. */
export interface CustomerCancelEntry {
  orderId: string;
  receivedAt: number;
  view: NoticeView;
  /** How far the cancellation bons are. "none": this register has printed nothing that had to be called off. */
  print: 'checking' | 'printing' | 'printed' | 'none' | 'failed';
  /** By name, in the last run. */
  printedPrinters: string[];
  failedPrinters: string[];
}

export interface NoticeView {
  orderId: string;
  number: string;
  customerName: string | null;
  fulfillmentType: string | null;
  tableNumber: string | null;
  /** Only for a pre-order. */
  scheduledFor: string | null;
  moneyCaptured: boolean;
  /** Nobody but staff gives that money back. */
  isPaidInShop?: true;
  items: NoticeLine[];
}

export interface NoticeLine {
  quantity: number;
  /** "0.35 kg", in place of the quantity. */
  measured: string | null;
  productId: string;
  productName: string;
  optionsText: string | null;
  note: string | null;
}

const isAmount = (value: unknown): value is number => Number.isFinite(value) && Number(value) > 0;

/** Whether the customer's money has to go back. */
export const isMoneyCaptured = (order: OrderRecord | null | undefined): boolean =>
  textOf(order?.paymentState).toUpperCase() === 'CAPTURED' || isAmount(order?.amountPaidCents);

/** Lines without a name say nothing to anybody. */
export function noticeItems(items: unknown): NoticeLine[] {
  return (Array.isArray(items) ? items : []).filter(isRecord).flatMap((item) => {
    const productName = textOf(item.productName || item.name);
    const measured = isAmount(item.measuredQty) && [item.measuredQty, item.unit].filter(Boolean).join(' ');
    const line = {
      quantity: isAmount(item.quantity) ? item.quantity : 1,
      measured: measured || null,
      productId: textOf(item.productId),
      productName,
      optionsText: textOf(item.optionsText) || null,
      note: textOf(item.note) || null,
    };
    return productName ? [line] : [];
  });
}

export const noticeView = (order: OrderRecord): NoticeView => ({
  orderId: textOf(order.id),
  number: bonOrderNumber(order),
  customerName: textOf(order.customerName) || null,
  fulfillmentType: order.fulfillmentType || null,
  tableNumber: order.tableNumber && order.tableNumber !== '-' ? textOf(order.tableNumber) : null,
  scheduledFor: (isScheduledOrder(order) && order.scheduledFor) || null,
  moneyCaptured: isMoneyCaptured(order),
  ...(isPaidInShop(order) && { isPaidInShop: true }),
  items: noticeItems(fieldsOf(order).items),
});

/** The line that tells what becomes of the customer's money. */
export function moneyKey({ moneyCaptured, isPaidInShop: inShop }: NoticeView): string {
  if (inShop) return 'customer_cancel_money_shop';
  return moneyCaptured ? 'customer_cancel_money_refund' : 'customer_cancel_money_none';
}

interface PrintStatusMessage {
  key: string;
  params?: Record<string, string>;
  level: 'info' | 'ok' | 'error';
}

/** The line that tells how the printing goes. */
export function printStatusMessage(entry: CustomerCancelEntry): PrintStatusMessage {
  const { print, printedPrinters, failedPrinters } = entry;
  if (print === 'checking' || print === 'printing' || print === 'none')
    return { key: `customer_cancel_bon_${print}`, level: 'info' };
  if (print === 'printed')
    return { key: 'customer_cancel_bon_printed', params: { printers: printedPrinters.join(', ') }, level: 'ok' };
  const printers = failedPrinters.filter(Boolean).join(', ');
  return printers
    ? { key: 'customer_cancel_bon_failed', params: { printers }, level: 'error' }
    : { key: 'customer_cancel_bon_failed_generic', level: 'error' };
}
