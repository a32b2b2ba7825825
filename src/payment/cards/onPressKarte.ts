import { isCustomerCardPaymentType } from '../../shop/paymentType.ts';
import type { CardProvider } from '../../terminals/cardProviders.ts';
import { awaitSameOpening, usePaymentStore } from '../paying/paymentStore.ts';
import { payByCard, payInApp } from './cardPayment.ts';
import { currentCardProviders, soleProvider, terminalsKnown, useCardTerminals } from './cardTerminals.ts';

/** Charges the guest's card at this terminal. */
export async function startCardPayment(provider: CardProvider): Promise<void> {
  const { selectedType } = usePaymentStore.getState();
  usePaymentStore.setState({ providerChoiceOpen: false });
  if (isCustomerCardPaymentType(selectedType)) return;
  const isByApp = useCardTerminals.getState().found[provider]?.state === 'app';
  await (isByApp ? payInApp : payByCard)(provider);
}

/** The card key: starts the one terminal that comes into question, or lets the cashier choose. */
export async function onPressKarte(): Promise<void> {
  const { selectedType } = usePaymentStore.getState();
  // Right after the start the terminals may not be known yet. Until they are, the cashier may have changed course.
  const isSameOpening = awaitSameOpening();
  await terminalsKnown();
  if (!isSameOpening() || usePaymentStore.getState().selectedType !== selectedType) return;
  const provider = soleProvider();
  if (provider) await startCardPayment(provider);
  else if (currentCardProviders().length) usePaymentStore.setState({ providerChoiceOpen: true });
}
