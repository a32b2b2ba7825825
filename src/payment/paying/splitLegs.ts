import { useCartStore } from '../../cart/cartStore.ts';
import { noteLegsToCome } from '../../cart/collected/openSplitLegs.ts';
import { collectedCents, type PaymentLeg } from '../../cart/collected/paymentLegs.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { formatFrancs } from '../../money.ts';
import { showAlert } from '../../platform/notices.ts';
import { briefly } from '../../platform/surely.ts';
import { isExternalTerminalType, isOnlineDepositType, type PaymentType } from '../../shop/paymentType.ts';
import { currentCardProviders } from '../cards/cardTerminals.ts';
import { openChargeWaits } from '../cards/openCharges.ts';
import { currentAmounts, setPaidSplitLegs, usePaymentStore } from './paymentStore.ts';
import { payOnce } from './payOnce.ts';
import { giftCardSaleBlocked } from './saleGuard.ts';
import { loadedTicketChangedBlocked } from './ticketGuard.ts';

/** Switches between one payment and several. Money that is collected cannot be dropped by it. */
export function toggleSplitMode(): void {
  const { isSplitMode, paidSplitLegs, paying } = usePaymentStore.getState();
  const cents = collectedCents(paidSplitLegs);
  if (cents > 0) {
    const { t } = useLanguageStore.getState();
    const amount = formatFrancs(cents);
    const wayOut = t('split_collected_way_out', { actions: t('cart_actions'), clear: t('delete_action') });
    showAlert(t('split_collected_close_title'), `${t('split_collected_toggle_msg', { amount })}\n\n${wayOut}`);
  } else if (!paying) {
    setPaidSplitLegs([]);
    usePaymentStore.setState({ isSplitMode: !isSplitMode, enteredText: '', cashCurrency: 'CHF' });
  }
}

/** One more leg was paid; the next one begins with an empty amount. */
export function collectLeg(leg: PaymentLeg): void {
  setPaidSplitLegs([...usePaymentStore.getState().paidSplitLegs, leg]);
  usePaymentStore.setState({ enteredText: '', errorText: '' });
}

/** The same for money that no device knows of. */
export async function collectByHand(leg: PaymentLeg): Promise<void> {
  const legs = [...usePaymentStore.getState().paidSplitLegs, leg].filter(({ isDeposit }) => !isDeposit);
  await briefly(noteLegsToCome({ ...useCartStore.getState(), paidSplitLegs: legs }));
  collectLeg(leg);
}

/** Nobody has charged such a card before a terminal has. */
export const needsTerminal = (type: PaymentType): boolean =>
  !type.isCash && !isExternalTerminalType(type) && currentCardProviders().length > 0;

/** Takes a leg in cash, or by a type that no terminal here charges. A deposit is counted by its own box alone. */
export const addLeg = (): Promise<void> =>
  payOnce(async () => {
    const chosen = usePaymentStore.getState().selectedType;
    if (giftCardSaleBlocked() || !chosen || isOnlineDepositType(chosen) || needsTerminal(chosen)) return;
    if (currentAmounts().openCents <= 0 || (await openChargeWaits()) || (await loadedTicketChangedBlocked('pay')))
      return;
    const { selectedType } = usePaymentStore.getState();
    const { chargeCents: amountCents, enteredCents } = currentAmounts();
    if (!selectedType || amountCents <= 0) return;
    const { id, name, isCash } = selectedType;
    await collectByHand({
      paymentTypeId: id,
      paymentTypeName: name,
      isCash,
      amountCents,
      ...(isCash && enteredCents > amountCents && { givenCents: enteredCents }),
    });
  });
