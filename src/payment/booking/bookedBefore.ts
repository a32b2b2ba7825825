import { bookedPaymentsText } from '../../cart/collected/legsOfOrder.ts';
import { unclearSendsOf } from '../../cart/collected/triedBooking.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import type { OrderPayment, OrderRecord } from '../../service/orders/orderRecord.ts';
import type { BookingNotice } from './bookingNotices.ts';

const wayOf = ({ paymentTypeId, paymentType }: OrderPayment) => paymentTypeId ?? paymentType?.id;

/**
 * A booking that got no clear answer may have gone through, and is only asked for again. Who has paid in another way since
 * then is in the books with the first one: nobody else tells that the drawer or a card has money too much.
 */
export function bookedBeforeNotice(key: string, sold: OrderRecord, booked: OrderRecord, t: Translate): BookingNotice[] {
  const earlier = booked.payments ?? [];
  const taken = sold.payments ?? [];
  const isKnown = (payment: OrderPayment) => earlier.some((each) => wayOf(each) === wayOf(payment));
  if (!unclearSendsOf(key).length || !earlier.length || taken.every(isKnown)) return [];
  const message = t('booked_before_msg', {
    booked: bookedPaymentsText(booked, t),
    taken: bookedPaymentsText(sold, t),
  });
  return [{ title: t('booked_before_title'), message }];
}
