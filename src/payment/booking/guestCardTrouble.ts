import type { CartState } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { topupProblemsOf } from '../../loyalty/bookedCardBalances.ts';
import { noteUncreditedTopup } from '../../loyalty/uncreditedTopups.ts';
import { ticketVoucherWarningOf } from '../../loyalty/vouchers/ticketVoucher.ts';
import { showAlert } from '../../platform/notices.ts';
import { fieldsOf, textOf } from '../../platform/outsideData.ts';

/** What was sold, by the ids of its products. */
export const soldProductIds = ({ items }: Pick<CartState, 'items'>): string[] => items.map(({ product }) => product.id);

/** Notes a paid top-up that reached no card, so that it can be given back. */
export async function noteTopupProblems(booked: unknown, productIds: readonly string[]): Promise<void> {
  if (topupProblemsOf(booked).length) await noteUncreditedTopup(textOf(fieldsOf(booked).id), productIds);
}

/** Tells what a booked sale did not do to the guest's card or voucher. `which` names the receipt of a guest who has left. */
export function tellGuestCardTrouble(booked: unknown, which = ''): void {
  const { t } = useLanguageStore.getState();
  const titled = (key: string) => [t(key), which].filter(Boolean).join(' · ');
  if (topupProblemsOf(booked).length) showAlert(titled('ccb_topup_title'), t('ccb_topup_failed'));
  if (ticketVoucherWarningOf(booked)) showAlert(titled('voucher'), t('pay_voucher_not_devalued'));
}
