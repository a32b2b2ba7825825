import { useLanguageStore } from '../../i18n/languageStore.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { monthsAfter } from '../vouchers/validity.ts';
import type { GiftCardRequest } from './pendingGiftCardList.ts';
import type { SoldCard } from './soldCards.ts';

/** "#42", by which staff find the receipt; empty while the service has not numbered it. */
export function bonRefOf({ referenceNumber, orderNumber }: OrderRecord): string {
  return referenceNumber ? `#${referenceNumber}` : orderNumber || '';
}

/** What a sold gift card is worth, and until when. */
export function giftCardRequestOf({ product, soldAt }: SoldCard, order: OrderRecord): GiftCardRequest {
  const { expiryMonths, description } = product.giftCardMeta ?? {};
  const { t } = useLanguageStore.getState();
  return {
    value: product.basePriceCents,
    expiresAt: typeof expiryMonths === 'number' ? monthsAfter(soldAt, expiryMonths) : undefined,
    description: description || `${t('giftcard_sold_desc')} ${bonRefOf(order)}`.trim(),
    orderId: order.id || undefined,
  };
}
