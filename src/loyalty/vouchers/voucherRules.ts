import { type CartState, cartHolds, keepsLoadedPrices } from '../../cart/store/cartState.ts';
import type { LocationFeatures } from '../../shop/featuresStore.ts';
import { isVoucherSaleLine } from '../../shop/products/catalogue.ts';

/*
 * When a voucher may be redeemed. Each rule answers with the key of the text that says why not, or null.
 */

interface PaymentUnderWay {
  /** A terminal or another device takes money. */
  terminalBusy: boolean;
  booking: boolean;
  /** A card is charged for the sale. */
  cardCharged: boolean;
  /** A booking was tried and is not through. */
  bookingAttempted: boolean;
  /** How many parts are collected. */
  splitLegs: number;
  online: boolean;
}

/** Why the payment dialog may not change the voucher any more. */
export function paymentVoucherLockReason(payment: PaymentUnderWay): string | null {
  if (payment.terminalBusy || payment.booking) return 'pay_voucher_locked_busy';
  if (payment.cardCharged) return 'pay_voucher_locked_charged';
  if (payment.bookingAttempted) return 'pay_voucher_locked_attempted';
  if (payment.splitLegs > 0) return 'pay_voucher_locked_split';
  return payment.online ? null : 'pay_voucher_offline';
}

export type VoucherCart = CartState & {
  /** Whether a saved ticket may be paid with a voucher. */
  ticketVoucherSupported: boolean;
};

export const ticketVoucherSupported = ({ ticketVoucher }: Pick<LocationFeatures, 'ticketVoucher'>): boolean =>
  ticketVoucher >= 1;

export const withTicketVoucher = (cart: CartState, features: Pick<LocationFeatures, 'ticketVoucher'>): VoucherCart => ({
  ...cart,
  ticketVoucherSupported: ticketVoucherSupported(features),
});

/** Why no voucher can be redeemed on the cart. */
export function voucherRedeemBlockReason(cart: VoucherCart | null | undefined): string | null {
  const isSupported = cart?.ticketVoucherSupported === true;
  if (!cart) return 'voucher_not_on_loaded_ticket';
  if (keepsLoadedPrices(cart)) return isSupported ? 'voucher_not_on_split_or_online' : 'voucher_not_on_loaded_ticket';
  if (cartHolds(cart, 'ticket') && !isSupported) return 'voucher_not_on_loaded_ticket';
  if (cart.chargedCard) return 'pay_voucher_locked_charged';
  if (cart.vPointsRedeem) return 'vpoints_no_combo';
  if (cart.items.some(({ product }) => isVoucherSaleLine(product.id))) return 'giftcard_no_discount_combo';
  return cart.items.some(({ promotionId }) => promotionId) ? 'promotion_no_voucher' : null;
}
