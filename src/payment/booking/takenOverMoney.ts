import { useCartStore } from '../../cart/cartStore.ts';
import { buildOpenSplitLegsRecord, saleOfRecord } from '../../cart/collected/openSplitLegs.ts';
import { api } from '../../service/api.ts';
import { ApiFailure, statusOf } from '../../service/apiFailure.ts';
import { setPaidSplitLegs, usePaymentStore } from '../paying/paymentStore.ts';

const isBooked = (key: string): Promise<boolean> =>
  api.get(`/pos/orders/${encodeURIComponent(key)}`).then(
    () => true,
    (error) => {
      if (statusOf(error) === 404) return false;
      throw error;
    },
  );

/**
 * Money that was taken over from an earlier run may be booked already. For the same sale it is sent under the key of that
 * try, so that the service books once. For another one the service first has to say that the try came to nothing. Rejects
 * where it cannot, or where the money is booked: then that leaves the sale.
 */
export async function keepTriedKey(): Promise<void> {
  const cart = useCartStore.getState();
  const tried = cart.paidSplitLegs?.find((leg) => leg.tried)?.tried;
  const record = buildOpenSplitLegsRecord(cart);
  if (!tried || !record || usePaymentStore.getState().bookingKey) return;
  if (saleOfRecord(record) === tried.sale) return usePaymentStore.setState({ bookingKey: tried.key });
  if (!(await isBooked(tried.key))) return;
  setPaidSplitLegs(usePaymentStore.getState().paidSplitLegs.filter((leg) => leg.tried?.key !== tried.key));
  const data = { error: 'money_already_booked' };
  throw new ApiFailure(data.error, { response: { status: 409, statusText: '', headers: {}, data } });
}
