import { bookedPaymentsText, holdsLegs } from '../../cart/collected/legsOfOrder.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { wholeCents } from '../../money.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import type { BookingNotice } from './bookingNotices.ts';

/**
 * An earlier try without a clear answer may have booked the sale, and then the next one only asks for it. Who has paid
 * otherwise since has paid twice: nobody else tells that the drawer or a card has money too much.
 */
export function bookedBeforeNotice(sold: OrderRecord, booked: OrderRecord, t: Translate): BookingNotice[] {
  const taken = (sold.payments ?? []).map((payment) => ({
    ...payment,
    paymentTypeId: payment.paymentTypeId ?? '',
    amountCents: wholeCents(payment.amountCents),
    terminalTipCents: wholeCents(payment.tipCents),
  }));
  if (!booked.payments?.length || holdsLegs(booked, taken)) return [];
  const message = t('booked_before_msg', {
    booked: bookedPaymentsText(booked, t),
    taken: bookedPaymentsText(sold, t),
  });
  return [{ title: t('booked_before_title'), message }];
}
