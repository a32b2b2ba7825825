import { openCustomerCardPay } from '../customerCardPayment.ts';
import { isCustomerCardPaymentType, type PaymentType } from '../paymentType.ts';
import { currentAmounts, usePaymentStore } from './paymentStore.ts';

/** A tap on a payment type. A guest's card is asked for at once. */
export function choosePaymentType(selectedType: PaymentType): void {
  const { paying, isSplitMode, enteredText } = usePaymentStore.getState();
  if (paying) return;
  usePaymentStore.setState({
    selectedType,
    typeChosen: true,
    enteredText: isSplitMode ? enteredText : '',
    errorText: '',
  });
  const { pointsCoverAll, zeroSale } = currentAmounts();
  if (isCustomerCardPaymentType(selectedType) && !pointsCoverAll && !zeroSale) void openCustomerCardPay();
}

/** Typing on the keypad. */
export function typeAmount(enteredText: string): void {
  if (!usePaymentStore.getState().paying) usePaymentStore.setState({ enteredText });
}
