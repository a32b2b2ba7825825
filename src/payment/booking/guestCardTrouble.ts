import { useLanguageStore } from '../../i18n/languageStore.ts';
import { topupProblemsOf } from '../../loyalty/bookedCardBalances.ts';
import { noteUncreditedTopup } from '../../loyalty/uncreditedTopups.ts';
import { ticketVoucherWarningOf } from '../../loyalty/vouchers/ticketVoucher.ts';
import { showAlert } from '../../platform/notices.ts';
import { fieldsOf, recordsOf, textOf } from '../../platform/outsideData.ts';
import { briefly } from '../../platform/surely.ts';
import { type OrderRecord, orderDisplayNumber } from '../../service/orders/orderRecord.ts';
import type { OfflineQueueEntry } from '../../service/queue/offlineQueueEntry.ts';

/**
 * Tells what a booked sale did not do to the guest's card or voucher. `which` names the receipt, where the guest is no longer
 * there.
 */
export async function tellGuestCardTrouble(
  order: OrderRecord,
  productIds: readonly string[],
  which = '',
): Promise<void> {
  const { t } = useLanguageStore.getState();
  const titled = (key: string) => [t(key), which].filter(Boolean).join(' · ');
  if (topupProblemsOf(order).length) {
    // The alert sends staff to a refund, which only a noted receipt gets.
    await briefly(noteUncreditedTopup(order.id, productIds));
    showAlert(titled('ccb_topup_title'), t('ccb_topup_failed'));
  }
  if (ticketVoucherWarningOf(order)) showAlert(titled('voucher'), t('pay_voucher_not_devalued'));
}

/** The same for a booking that was sent later. */
export async function tellReplayedCardTrouble({ data }: OfflineQueueEntry, answer: unknown): Promise<void> {
  const order = answer as OrderRecord | null;
  if (!order?.id) return;
  const productIds = recordsOf(fieldsOf(data).items).map(({ productId }) => textOf(productId));
  await tellGuestCardTrouble(order, productIds, orderDisplayNumber(order));
}
