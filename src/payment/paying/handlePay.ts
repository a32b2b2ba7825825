import { overpaidCents } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { openChargeWaits } from '../cards/openCharges.ts';
import { bookOrTell } from './bookSale.ts';
import type { PaymentAmounts } from './paymentAmounts.ts';
import { currentAmounts, usePaymentStore } from './paymentStore.ts';
import { payOnce } from './payOnce.ts';
import { giftCardSaleBlocked } from './saleGuard.ts';
import { loadedTicketChangedBlocked } from './ticketGuard.ts';

/** Legs that are more than the sale are booked only once the guest has the difference back. */
function askForDifference(excessCents: number, { grandTotalCents, pointsCents }: PaymentAmounts): void {
  const { t } = useLanguageStore.getState();
  const booked = formatFrancs(Math.max(0, grandTotalCents - pointsCents));
  showAlert(
    t('legs_overpaid_title'),
    t('legs_overpaid_msg', { amount: formatFrancs(excessCents), booked }),
    [
      { label: t('cancel'), kind: 'cancel' },
      { label: t('legs_overpaid_confirm'), kind: 'destructive', onPress: () => void handlePay(true) },
    ],
    false,
  );
}

/** Completes the sale as it is paid now. */
export const handlePay = (differenceReturned = false): Promise<void> =>
  payOnce(async () => {
    if (giftCardSaleBlocked() || (await openChargeWaits()) || (await loadedTicketChangedBlocked('pay'))) return;
    const { selectedType, isSplitMode } = usePaymentStore.getState();
    const amounts = currentAmounts();
    if (!selectedType || !amounts.coversSale) return;
    const excessCents = isSplitMode ? overpaidCents(amounts.openCents) : 0;
    if (excessCents > 0 && !differenceReturned) askForDifference(excessCents, amounts);
    else await bookOrTell({ returnedCents: excessCents });
  });
