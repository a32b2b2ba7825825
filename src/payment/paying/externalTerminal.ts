import { isPartialSplitLeg } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { firstCashType } from '../../shop/paymentType.ts';
import { openChargeWaits } from '../cards/openCharges.ts';
import { bookOrTell } from './bookSale.ts';
import { currentAmounts, setError, usePaymentStore } from './paymentStore.ts';
import { payOnce } from './payOnce.ts';
import { giftCardSaleBlocked } from './saleGuard.ts';
import { collectByHand } from './splitLegs.ts';

/** "Ja": the terminal has charged the amount. Part of the rest becomes a leg, all of it completes the sale. */
export const handleExternalTerminalConfirm = (): Promise<void> =>
  payOnce(async () => {
    if (giftCardSaleBlocked() || (await openChargeWaits())) return;
    const { selectedType, isSplitMode, paidSplitLegs } = usePaymentStore.getState();
    if (!selectedType) return;
    const { dueCents, chargeCents } = currentAmounts();
    const hasLegs = isSplitMode && paidSplitLegs.length > 0;
    if (hasLegs && dueCents <= 0) return setError(useLanguageStore.getState().t('split_no_open_rest'));
    if (isPartialSplitLeg({ isSplitMode, chargeCents, dueCents })) {
      const { id, name } = selectedType;
      await collectByHand({ paymentTypeId: id, paymentTypeName: name, isCash: false, amountCents: chargeCents });
    } else await bookOrTell(hasLegs ? { extSplitFinal: true } : {});
  });

/** "Nein": it has not, so the guest pays in another way. */
export function rejectExternalTerminal(): void {
  const { paying, paymentTypes } = usePaymentStore.getState();
  if (paying) return;
  usePaymentStore.setState({ selectedType: firstCashType(paymentTypes) ?? paymentTypes[0] ?? null, errorText: '' });
}
