import { firstCashType } from '../../shop/paymentType.ts';
import { createOrder } from '../booking/createOrder.ts';
import type { PaidSale } from '../booking/paidSale.ts';
import { bookingErrorText } from './bookingErrors.ts';
import { currentAmounts, setError, usePaymentStore } from './paymentStore.ts';
import { openDoor } from './payOnce.ts';

type How = Pick<PaidSale, 'card' | 'recycler' | 'returnedCents' | 'invoice' | 'extSplitFinal'>;

/**
 * Books the sale in the cart as it is paid now. False: there was no payment type to book it with. `onBooked` runs before the
 * steps after the sale: they may open the next one.
 */
export async function bookSale(how: How = {}, onBooked?: () => void): Promise<boolean> {
  const { selectedType, paymentTypes, isSplitMode, paidSplitLegs, owner } = usePaymentStore.getState();
  const amounts = currentAmounts();
  const isBooked = await createOrder({
    ...how,
    // Where nothing was due, no card and no deposit has given anything.
    selectedType: (amounts.zeroSale && firstCashType(paymentTypes)) || selectedType,
    isSplitMode,
    paidSplitLegs,
    amounts,
    onSuccess: (orderId, info) => {
      onBooked?.();
      owner?.onSuccess(orderId, info);
    },
  });
  if (isBooked) openDoor();
  return isBooked;
}

/** The same for a payment of which nothing is lost when the booking fails: the error line then says why. */
export async function bookOrTell(how?: How, textOf = bookingErrorText): Promise<void> {
  setError('');
  try {
    await bookSale(how);
  } catch (error) {
    setError(textOf(error));
  }
}
