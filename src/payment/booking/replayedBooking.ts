import { useLanguageStore } from '../../i18n/languageStore.ts';
import { showOnce } from '../../platform/notices.ts';
import { fieldsOf, isRecord, recordsOf, textOf } from '../../platform/outsideData.ts';
import { briefly } from '../../platform/surely.ts';
import { titleWith } from '../../platform/unreadNotices.ts';
import { type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import type { OfflineQueueEntry } from '../../service/queue/offlineQueueEntry.ts';
import { isSale } from '../../service/queue/replayRules.ts';
import { bookingNoticesOf, tellOfBooking } from './bookingNotices.ts';
import { guestCardTroubleOf, noteTopupProblems } from './guestCardTrouble.ts';

/** Notes and tells of a booking that was sent later what a cashier hears of one at once, with the number of its receipt. */
export async function followReplayedBooking(entry: OfflineQueueEntry, answer: unknown): Promise<void> {
  const productIds = recordsOf(fieldsOf(entry.data).items).map(({ productId }) => textOf(productId));
  await briefly(noteTopupProblems(answer, productIds));
  const number = orderDisplayNumber(fieldsOf(answer) as unknown as OrderRecord);
  // What others did to a ticket meanwhile is told by the save before its payment; of a parked one, parking tells it.
  const { registerLockBooking, ...sale } = fieldsOf(answer);
  const [booked, resaved] = isSale(entry) ? [sale, null] : [null, entry.ticketBefore ? null : answer];
  const { t } = useLanguageStore.getState();
  // Nobody owes anything for it, and all sales of an evening may have met the same lock.
  if (isRecord(registerLockBooking))
    showOnce('booked while locked', t('register_lock_booked_title'), t('register_lock_booked_later_msg'), () => {});
  const notices = [...guestCardTroubleOf(answer, t), ...bookingNoticesOf(booked, resaved, t, entry.returnedCents)];
  const named = notices.map((notice) => ({ ...notice, title: titleWith(notice.title, number) }));
  await tellOfBooking(entry.id, named);
}
