import { wholeCents } from '../money.ts';
import { now } from '../platform/clock.ts';
import type { CustomerCardLine } from '../printing/layouts/customerCardReceiptRows.ts';
import type { OrderRecord } from '../service/orders/orderRecord.ts';

interface BookedCards {
  customerCardBalances?: (Partial<CustomerCardLine> | null)[] | null;
  customerCardTopup?: { problems?: unknown } | null;
}

const listOf = <Item>(value: Item[] | null | undefined): Item[] => (Array.isArray(value) ? value : []);

/** Top-ups that were paid but are not on the card. */
export const topupProblemsOf = (booked: unknown): unknown[] =>
  listOf((booked as BookedCards | null)?.customerCardTopup?.problems as unknown[] | undefined);

/** The customer cards of a booked sale, for its receipt. */
export const receiptCardLines = (booked: unknown): CustomerCardLine[] =>
  listOf((booked as BookedCards | null)?.customerCardBalances).flatMap((card) =>
    typeof card?.balanceCents === 'number'
      ? {
          name: card.name ?? null,
          paidCents: Math.max(0, wholeCents(card.paidCents)),
          toppedUpCents: Math.max(0, wholeCents(card.toppedUpCents)),
          balanceCents: wholeCents(card.balanceCents),
        }
      : [],
  );

export const TOPUP_PREFIX = 'giftcard-topup-';

/** Money put on a customer's card: no card is issued for it. */
export const isTopupProductId = (productId: string): boolean => productId.startsWith(TOPUP_PREFIX);

/** Each top-up is a product of its own, so that two of them stay two lines. */
export const topupProductId = (accountId: string, at = now()): string => `${TOPUP_PREFIX}${accountId}-${at}`;

/** Whether a customer's card paid for the order, or for a part of it. */
export const paidWithCustomerCard = ({ payments }: OrderRecord): boolean =>
  listOf(payments).some(({ paymentType }) => paymentType?.code?.toUpperCase() === 'CUSTOMER_CARD');
