import type { CartState } from '../../cart/store/cartState.ts';
import type { Translate } from '../../i18n/languageStore.ts';
import { topupProblemsOf } from '../../loyalty/bookedCardBalances.ts';
import { noteUncreditedTopup } from '../../loyalty/uncreditedTopups.ts';
import { ticketVoucherWarningOf } from '../../loyalty/vouchers/ticketVoucher.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';
import type { BookingNotice } from './bookingNotices.ts';

/** What was sold, by the ids of its products. */
export const soldProductIds = ({ items }: Pick<CartState, 'items'>): string[] => items.map(({ product }) => product.id);

/** Notes a paid top-up that reached no card, so that it can be given back. */
export async function noteTopupProblems(booked: unknown, productIds: readonly string[]): Promise<void> {
  if (topupProblemsOf(booked).length) await noteUncreditedTopup(textOf(fieldsOf(booked).id), productIds);
}

/** What a booked sale did not do to the guest's card or voucher. */
export const guestCardTroubleOf = (booked: unknown, t: Translate): BookingNotice[] => [
  ...(topupProblemsOf(booked).length ? [{ title: t('ccb_topup_title'), message: t('ccb_topup_failed') }] : []),
  ...(ticketVoucherWarningOf(booked) ? [{ title: t('voucher'), message: t('pay_voucher_not_devalued') }] : []),
];
