import { appointmentIdsForBooking, appointmentRefsOfCart, parkedAppointmentRefs } from '../../cart/appointmentLinks.ts';
import { useCartStore } from '../../cart/cartStore.ts';
import type { AppointmentRef } from '../../cart/lines/cartLine.ts';
import type { CartStore } from '../../cart/store/cartActions.ts';
import { cartHolds, orderInCart } from '../../cart/store/cartState.ts';
import { useLanguageStore } from '../../i18n/languageStore.ts';
import { isTopupProductId } from '../../loyalty/bookedCardBalances.ts';
import type { OrderRecord } from '../../service/orders/orderRecord.ts';
import { isVoucherSaleLine } from '../../shop/products/catalogue.ts';
import { usePaymentStore } from '../paying/paymentStore.ts';
import { type NewOrderBody, newOrderBody } from './newOrderBody.ts';
import type { PaidSale } from './paidSale.ts';
import { soldOrderOf } from './soldOrder.ts';

/** All that a booking needs, taken before its first request: the cart is empty by the time that the last step runs. */
export interface PreparedSale {
  /** As it was. */
  cart: CartStore;
  paid: PaidSale;
  body: NewOrderBody;
  appointments: AppointmentRef[];
  /** For a receipt when the service cannot be asked. */
  sold: OrderRecord;
}

/** Gift and punch cards are money: they are sold new, at their full price. */
function sellsVouchersAskew(cart: CartStore): boolean {
  const { items } = cart;
  const sellsVouchers = items.some(({ product }) => isVoucherSaleLine(product.id) && !isTopupProductId(product.id));
  const isReduced = cart.getDiscountCents() > 0 || items.some(({ itemDiscount }) => itemDiscount);
  return sellsVouchers && (isReduced || !cartHolds(cart, 'newSale'));
}

/** Fails for a sale that must not be booked. */
export function prepareSale(paid: PaidSale): PreparedSale {
  const cart = useCartStore.getState();
  if (paid.invoice && !cartHolds(cart, 'newSale')) throw new Error('invoice_on_loaded_ticket');
  if (sellsVouchersAskew(cart)) throw new Error('giftcard_sale_invalid_combo');

  const { t } = useLanguageStore.getState();
  const appointments = appointmentRefsOfCart(cart.items, parkedAppointmentRefs(orderInCart(cart)));
  const body = newOrderBody(cart, paid, appointmentIdsForBooking(appointments), t);
  return { cart, paid, body, appointments, sold: soldOrderOf(cart, body, nameOfType(paid)) };
}

const nameOfType =
  ({ selectedType, paidSplitLegs }: PaidSale) =>
  (id: string): string | undefined => {
    const leg = paidSplitLegs.find(({ paymentTypeId }) => paymentTypeId === id);
    const type = [selectedType, ...usePaymentStore.getState().paymentTypes].find((each) => each?.id === id);
    return leg?.paymentTypeName ?? type?.name;
  };
