import { isCustomerCardPaymentType } from '../../shop/paymentType.ts';
import { awaitSameOpening, usePaymentStore } from '../paying/paymentStore.ts';
import {
  type CardProvider,
  currentCardProviders,
  soleProvider,
  terminalsKnown,
  useCardTerminals,
} from './cardTerminals.ts';
import { handleNexiPayment } from './nexiPayment.ts';
import { handlePostfinancePayment } from './postfinancePayment.ts';
import { handleOpenSumUpApp, handleSumUpPayment } from './sumUpPayment.ts';
import { handleWordlinePayment } from './worldlinePayment.ts';

const payAt: Readonly<Record<CardProvider, () => Promise<void>>> = {
  SUMUP: () => (useCardTerminals.getState().sumUpLoggedIn ? handleSumUpPayment() : handleOpenSumUpApp()),
  WORLDLINE: handleWordlinePayment,
  POSTFINANCE: handlePostfinancePayment,
  NEXI: handleNexiPayment,
};

/** Charges the guest's card at this terminal. */
export async function startCardPayment(provider: CardProvider): Promise<void> {
  const { selectedType } = usePaymentStore.getState();
  usePaymentStore.setState({ providerChoiceOpen: false });
  if (!isCustomerCardPaymentType(selectedType)) await payAt[provider]();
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
