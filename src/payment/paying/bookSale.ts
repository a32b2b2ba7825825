import { createOrder } from '../booking/createOrder.ts';
import type { PaidSale } from '../booking/paidSale.ts';
import { currentAmounts, usePaymentStore } from './paymentStore.ts';

/** Books the sale in the cart as it is paid now. False: there was no payment type to book it with. */
export async function bookSale(
  how: Pick<PaidSale, 'card' | 'recycler' | 'invoice' | 'extSplitFinal'> = {},
): Promise<boolean> {
  const { selectedType, isSplitMode, paidSplitLegs, owner } = usePaymentStore.getState();
  return createOrder({
    ...how,
    selectedType,
    isSplitMode,
    paidSplitLegs,
    amounts: currentAmounts(),
    onSuccess: (orderId, info) => owner?.onSuccess(orderId, info),
  });
}
