import { LANGUAGES } from '../../i18n/languageStore.ts';
import { getTranslation } from '../../i18n/texts.ts';
import { isTopupProductId, paidWithCustomerCard } from '../../loyalty/bookedCardBalances.ts';
import { isPunchCard } from '../../loyalty/soldCards/soldCards.ts';
import { isUncreditedTopup } from '../../loyalty/uncreditedTopups.ts';
import { formatFrancs } from '../../money.ts';
import { textOf } from '../../platform/outsideData.ts';
import type { OrderLine, OrderPayment, OrderRecord } from '../../service/orders/orderRecord.ts';
import { useAuthStore } from '../../session/authStore.ts';
import { type RefundMethod, refundCentsOf } from './refundLegs.ts';
import { refuse } from './refundTalk.ts';

/** What keeps a receipt from being refunded, whatever the card says. */

export const REFUND_PERMISSION = 'pos.refund';

export function canRefund(hasPermission?: ((key: string) => unknown) | null): boolean {
  try {
    return hasPermission?.(REFUND_PERMISSION) === true;
  } catch {
    return false;
  }
}

const SHORTEST_LABEL = 4;

/** How a top-up of a customer's card is called on receipts, in every language. */
export const topupLabels = (): string[] => LANGUAGES.map(({ code }) => getTranslation(code, 'ccb_topup_line'));

/** Whether money was put on a customer's card: that is paid out there, and never refunded. */
export function hasCustomerCardTopup(order: OrderRecord, labels: readonly string[]): boolean {
  const names = labels.map((label) => label.trim().toLowerCase()).filter(({ length }) => length >= SHORTEST_LABEL);
  const isTopup = ({ productId, productName }: OrderLine) => {
    if (productId) return isTopupProductId(productId);
    const name = textOf(productName).toLowerCase();
    return names.some((label) => name === label || name.startsWith(`${label} `));
  };
  return order.hasCustomerCardTopup === true || (order.items ?? []).some(isTopup);
}

/** True, and said, when the refund of a receipt must not even begin. No goods are given for what never reached a card. */
export function refundOpenBlocked(order: OrderRecord, isExchange = false): boolean {
  if (!canRefund(useAuthStore.getState().hasPermission)) refuse('refund_no_permission');
  else if (!isExchange && isUncreditedTopup(order.id)) return false;
  else if (hasCustomerCardTopup(order, topupLabels())) refuse('refund_topup_blocked');
  else return false;
  return true;
}

export const isCustomerCard = ({ paymentType }: OrderPayment) => paymentType?.code?.toUpperCase() === 'CUSTOMER_CARD';
const francsOf = (payments: OrderPayment[]): string =>
  formatFrancs(payments.reduce((total, { amountCents }) => total + refundCentsOf(amountCents), 0));

const sellsPunchCard = ({ items }: OrderRecord): boolean =>
  (items ?? []).some(({ productId }) => isPunchCard(productId ?? ''));

/** The same for the way in which the money was to go back. */
export function refundBlocked(order: OrderRecord, method: RefundMethod): boolean {
  const isUncredited = isUncreditedTopup(order.id);
  if (!canRefund(useAuthStore.getState().hasPermission)) refuse('refund_no_permission');
  else if ((order.hasGiftCardSale && !isUncredited) || sellsPunchCard(order)) refuse('giftcard_sale_not_refundable');
  else if (!isUncredited && hasCustomerCardTopup(order, topupLabels())) refuse('refund_topup_blocked');
  else if (paidWithCustomerCard(order) && method !== 'CUSTOMER_CARD') {
    const payments = order.payments ?? [];
    refuse('ccb_err_refund_required', {
      card: francsOf(payments.filter(isCustomerCard)),
      other: francsOf(payments.filter((payment) => !isCustomerCard(payment))),
    });
  } else return false;
  return true;
}
