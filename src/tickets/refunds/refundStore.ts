import { create } from 'zustand';
import { paidWithCustomerCard } from '../../loyalty/bookedCardBalances.ts';
import { isUncreditedTopup } from '../../loyalty/uncreditedTopups.ts';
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
  if (isUncreditedTopup(order.id)) return 'CASH';
  return order.payments?.some(({ paymentType }) => paymentType?.isDigital && !paymentType.isCash) ? 'CARD' : 'CASH';
}

/** How the money may go back. A card would have it before the service has agreed to give a top-up back. */
export function refundMethodsOf(order: OrderRecord): RefundMethod[] {
  if (paidWithCustomerCard(order)) return ['CUSTOMER_CARD'];
  return isUncreditedTopup(order.id) ? ['CASH', 'GIFTCARD'] : ['CASH', 'CARD', 'GIFTCARD'];
}

export function openRefund(order: OrderRecord, isExchange = false): void {
  if (useRefundStore.getState().busy) showToast(text('loading'));
  else if (!refundOpenBlocked(order, isExchange))
    useRefundStore.setState({ order, reason: '', isExchange, method: isExchange ? 'GIFTCARD' : usualMethod(order) });
}

export const closeRefund = (): void => useRefundStore.setState({ order: null, reason: '', isExchange: false });
