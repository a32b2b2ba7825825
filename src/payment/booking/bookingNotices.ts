import type { Translate } from '../../i18n/languageStore.ts';
import type { TextParameters } from '../../i18n/texts.ts';
import { formatFrancs, wholeCents } from '../../money.ts';
import { messageOf } from '../../platform/errorMessage.ts';
import { type Fields, fieldsOf, isRecord } from '../../platform/outsideData.ts';
import { type NoticeOf, tellUntilRead } from '../../platform/unreadNotices.ts';
import { itemList } from '../../service/orders/itemList.ts';

export interface BookingNotice {
  title: string;
  message: string;
}

/** Tells of a booking until somebody has read it. Answers once it is on disk. */
export const tellOfBooking = (key: string, notices: readonly BookingNotice[], of?: NoticeOf): Promise<unknown> =>
  Promise.all(notices.map(({ title, message }) => tellUntilRead(key, title, message, of)));

/** What the service reports of such a kind; nothing when it did not. */
const reportOf = (value: unknown): Fields | undefined => (isRecord(value) ? value : undefined);

const francs = (cents: unknown): string => formatFrancs(wholeCents(cents));

/**
 * What the cashier has to know when the service booked a sale otherwise than the register sent it, or found that another
 * device had changed the ticket meanwhile. Each notice is about money that is owed to somebody; what the guest has got
 * back already is not asked for again.
 */
export function bookingNoticesOf(booked: unknown, resaved: unknown, t: Translate, returnedCents = 0): BookingNotice[] {
  const notices: BookingNotice[] = [];
  const tell = (titleKey: string, textKey: string, values?: TextParameters) =>
    notices.push({ title: t(titleKey), message: t(textKey, values) });
  try {
    const answer = fieldsOf(booked);
    const clamped = reportOf(answer.paymentClamped);
    if (clamped && wholeCents(clamped.differenceCents) > returnedCents)
      tell('pay_clamped_title', 'pay_clamped_msg', {
        collected: francs(clamped.originalSumCents),
        booked: francs(clamped.bookedSumCents),
        difference: francs(clamped.differenceCents),
      });
    const lock = reportOf(answer.registerLockBooking);
    if (lock)
      tell(
        'register_lock_booked_title',
        lock.lockReason === 'DAY_CLOSE' ? 'register_lock_booked_dayclose_next_msg' : 'register_lock_booked_manual_msg',
      );
    const grew = reportOf(answer.ticketGrewDuringPay);
    if (grew)
      tell('ticket_grew_during_pay_title', 'ticket_grew_during_pay_msg', {
        paid: francs(grew.paidCents),
        remaining: francs(grew.remainingCents),
      });
    const covered = reportOf(answer.ticketCoveredDuringPay);
    if (covered)
      tell('ticket_covered_during_pay_title', 'ticket_covered_during_pay_msg', {
        paid: francs(covered.extraPaidCents),
      });

    const elsewhere = fieldsOf(fieldsOf(resaved).ticketChangedElsewhere);
    const tellOfItems = (textKey: string, items: unknown, values: TextParameters = {}) =>
      tell('ticket_items_kept_separate_title', textKey, { items: itemList(items), ...values });
    const kept = reportOf(elsewhere.keptSeparate);
    if (kept)
      tellOfItems('ticket_items_kept_separate_msg', kept.items, {
        ticket: String(kept.ticketNumber ?? ''),
        table: String(kept.tableNumber || '–'),
        amount: francs(kept.totalCents),
      });
    const failed = reportOf(elsewhere.keptSeparateFailed);
    if (failed) tellOfItems('ticket_items_separate_failed_msg', failed.items);
    if (Array.isArray(elsewhere.restoredItems) && elsewhere.restoredItems.length)
      tellOfItems('ticket_items_restored_msg', elsewhere.restoredItems);
  } catch (error) {
    console.warn('[bookingNotices] Antwort nicht lesbar:', messageOf(error));
  }
  return notices;
}
