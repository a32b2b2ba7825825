import { now } from '../../platform/clock.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { fieldsOf } from '../../platform/outsideData.ts';
import { api, currentLocationId } from '../../service/api.ts';
import { isNetworkFailure, statusOf } from '../../service/apiFailure.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { isWaiting, useOfflineQueueStore } from '../../service/queue/offlineQueueStore.ts';
import { bonRefOf, giftCardRequestOf } from './giftCardRequest.ts';
import { MOST_PENDING, readPendingGiftCards, rememberPendingGiftCard } from './pendingGiftCardList.ts';
import { issuePunchCard } from './punchCardIssue.ts';
import { forgetSoldCards, isPunchCard, leftCards, type SoldCard, soldCards, takeInHand } from './soldCards.ts';

/*
 * Cards of an earlier run, which ended between their payment and their paper. Only the service knows whether they were
 * paid.
 */

let isQueueKnown = false;

/** Until the writes of the earlier run are known, the sale may be one of them. */
function knowsQueue(): boolean {
  void useOfflineQueueStore
    .getState()
    .load()
    .then(() => {
      isQueueKnown = true;
    });
  return isQueueKnown;
}

/** The sale as it was booked; null when it was not. Rejects while nobody can say. */
async function findBooking(key: string): Promise<OrderRecord | null> {
  try {
    const { data } = await api.get<OrderRecord>(`/pos/orders/${encodeURIComponent(key)}`);
    // An empty yes says neither that the guest has paid nor that nobody did.
    if (!fieldsOf(data).id) throw new Error('order_missing_in_response');
    return data;
  } catch (error) {
    if (statusOf(error) === 404) return null;
    throw error;
  }
}

/** Whether a sale is booked nowhere, nor will be: staff have taken it off the list of those that were refused. */
export const isUnsold = async (bookingKey: string): Promise<boolean> =>
  knowsQueue() && !isWaiting(bookingKey) && (await findBooking(bookingKey).catch(() => undefined)) === null;

async function settle(card: SoldCard, order: OrderRecord): Promise<void> {
  const { code, sent, product } = card;
  if (isPunchCard(product.id)) {
    takeInHand([code]);
    await issuePunchCard(card, order);
  } else if ((await readPendingGiftCards()).length < MOST_PENDING) {
    const createdAt = new Date(now()).toISOString();
    await rememberPendingGiftCard({
      ...giftCardRequestOf(card, order),
      code,
      sent,
      bonRef: bonRefOf(order),
      createdAt,
    });
  }
}

/** Sees to the cards that an earlier run has left, as long as the register may print. */
export async function settleLeftCards(mayGoOn: () => boolean): Promise<void> {
  await soldCards.read().catch((error) => console.warn('[Gutschein] Verkaufte Karten nicht lesbar:', messageOf(error)));
  const pending = (await readPendingGiftCards()).map(({ code }) => code);
  const bookings = new Map<string, OrderRecord | null>();
  for (const card of leftCards()) {
    const { bookingKey, locationId, code } = card;
    if (!mayGoOn()) return;
    if (pending.includes(code) || !knowsQueue() || isWaiting(bookingKey) || locationId !== currentLocationId())
      continue;
    try {
      const order = bookings.get(bookingKey) ?? (await findBooking(bookingKey));
      bookings.set(bookingKey, order);
      if (order) await settle(card, order);
      else forgetSoldCards([code]);
    } catch (error) {
      console.warn('[Gutschein] Verkauf der Karte nicht geklärt:', messageOf(error));
      if (isNetworkFailure(error)) return;
    }
  }
}
