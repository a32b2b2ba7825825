import { create } from 'zustand';
import { paidWithCustomerCard } from '../../loyalty/bookedCardBalances.ts';
import { showToast } from '../../platform/notices.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { refundOpenBlocked } from './refundGuards.ts';
import type { RefundMethod } from './refundLegs.ts';
import { text } from './refundTalk.ts';

interface RefundState {
  /** The receipt whose dialog is open. */
  order: OrderRecord | null;
  reason: string;
  method: RefundMethod;
  /** The customer gets a gift card and chooses something else. */
  isExchange: boolean;
  /** A refund runs. It goes on when its screen is left, and no other one begins meanwhile. */
  busy: boolean;
}

export const useRefundStore = create<RefundState>(() => ({
  order: null,
  reason: '',
  method: 'CASH',
  isExchange: false,
  busy: false,
}));

/** By card where a card paid, as far as somebody looks at it. */
function usualMethod(order: OrderRecord): RefundMethod {
  if (paidWithCustomerCard(order)) return 'CUSTOMER_CARD';
  return order.payments?.some(({ paymentType }) => paymentType?.isDigital && !paymentType.isCash) ? 'CARD' : 'CASH';
}

export function openRefund(order: OrderRecord, isExchange = false): void {
  if (useRefundStore.getState().busy) showToast(text('loading'));
  else if (!refundOpenBlocked(order))
    useRefundStore.setState({ order, reason: '', isExchange, method: isExchange ? 'GIFTCARD' : usualMethod(order) });
}

export const closeRefund = (): void => useRefundStore.setState({ order: null, reason: '', isExchange: false });
